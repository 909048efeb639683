import type { Ga4Event } from './ga4-client.ts';

type Aliases = readonly (readonly [target: string, source: string])[];

const coins: Aliases = [
  ['category', 'currency'],
  ['side', 'coinside'],
  ['count', 'numberofcoins'],
  ['int_count', 'numberofcoins'],
];

/** The events that are collected under their own names, and the additional names for some of their parameters. */
const whitelist: ReadonlyMap<string, Aliases> = new Map<string, Aliases>([
  ['sign_in_launched', []],
  ['orrin_button_invoked', []],
  ['menu_icon_launched', [['name', 'icon_name']]],
  [
    'dice_rolled',
    [
      ['type', 'colormode'],
      ['count', 'numberofdice'],
      ['int_count', 'numberofdice'],
    ],
  ],
  ['coin_flipped', coins],
  ['coins_shuffled', coins],
]);

const userProperties: ReadonlySet<string> = new Set([
  'product_version',
  'panel_product_name',
  'os_version',
  'os_arch',
  'manufacturer',
  'signed_in',
]);

/** Prepares an event for collection. Of one that isn't in the list, only the name is kept. */
export function normalizeEvent(event: Ga4Event): Ga4Event {
  const aliases = whitelist.get(event.name);
  if (!aliases) return { name: 'filtered_out_events', params: { name: event.name } };
  const known = aliases.filter(([, source]) => event.params[source] !== undefined);
  return {
    ...event,
    params: { ...event.params, ...Object.fromEntries(known.map(([target, source]) => [target, event.params[source]])) },
  };
}

export function isUserPropertyCollected(name: string): boolean {
  return userProperties.has(name);
}
