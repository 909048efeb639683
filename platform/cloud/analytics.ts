/*
 * Answers the two endpoints that take analytics events. Collecting replies at once without looking
 * at the call, while checking passes it to `faultsIn` and returns the faults found, an empty list
 * if there are none. A wrong pair of measurement id and secret ends the check early; otherwise the
 * faults of the client id, the list and the names are gathered into one answer.
 */
import { json } from './server/answers.ts';
import { type Call, jsonOf } from './server/call.ts';
import type { Handler, Services } from './services.ts';

/** Accepts all events, even invalid ones, like the real service: only the other endpoint reports faults. */
export const collectEvents: Handler = () => ({ status: 204 });

export const checkEvents: Handler = (call, services) => json({ validationMessages: faultsIn(call, services) });

interface ValidationMessage {
  fieldPath: string;
  description: string;
  validationCode: string;
}

function faultsIn(call: Call, { file }: Services): ValidationMessage[] {
  const query = call.url.searchParams;
  const stream = Object.values(file.records.analytics).find((one) => one.measurementId === query.get('measurement_id'));
  // An unknown measurement id leaves `stream` undefined. The query gives a string or null, never
  // undefined, so that case is refused here too.
  if (stream?.apiSecret !== query.get('api_secret')) {
    return [fault('api_secret', 'VALUE_INVALID', 'The measurement id and the secret don’t belong together.')];
  }
  const { client_id, events } = jsonOf(call);
  const faults: ValidationMessage[] = [];
  if (typeof client_id !== 'string' || client_id === '') {
    faults.push(fault('client_id', 'VALUE_REQUIRED', 'A client_id is required.'));
  }
  // Anything but an array counts as an empty list and gets the fault below instead of throwing.
  const list = Array.isArray(events) ? events : [];
  if (list.length === 0 || list.length > 25)
    faults.push(fault('events', 'EXCEEDED_MAX_ENTITIES', 'Send 1 to 25 events.'));
  for (const [index, event] of list.entries()) {
    // A null event or a missing name becomes an empty string, which fails the pattern. `sign_in`
    // passes; `sign in` and `2nd_try` don't.
    const isName = /^[A-Za-z]\w{0,39}$/.test(String((event as { name?: unknown } | null)?.name ?? ''));
    if (!isName)
      faults.push(
        fault(
          `events[${index}].name`,
          'NAME_INVALID',
          'An event’s name is a letter and up to 39 more letters, digits or underscores.',
        ),
      );
  }
  return faults;
}

function fault(fieldPath: string, validationCode: string, description: string): ValidationMessage {
  return { fieldPath, description, validationCode };
}
