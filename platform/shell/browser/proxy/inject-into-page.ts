import { Transform } from 'node:stream';
import { insertAtStart } from '../server/injected-script.ts';

/**
 * How much of a page is buffered (bytes): enough for everything before its first script, and for a policy in its head.
 */
const startLength = 16 * 1024;

/** Streams a page, with `tag` inserted at its start and the policies in its head translated. */
export function injectIntoPage(tag: string, translatePolicy: (policy: string) => string): Transform {
  let start: Buffer | undefined = Buffer.alloc(0);
  const begin = (text: Buffer) => insertAtStart(translateHead(text, translatePolicy), tag);
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      if (!start) return done(null, chunk);
      start = Buffer.concat([start, chunk]);
      if (start.length < startLength) return done();
      const page = begin(start);
      start = undefined;
      return done(null, page);
    },
    flush(done) {
      done(null, start && begin(start));
    },
  });
}

const policyTag = /<meta\s[^>]*http-equiv\s*=\s*["']?content-security-policy["']?[^>]*>/gi;

function translateHead(page: Buffer, translatePolicy: (policy: string) => string): Buffer {
  const text = page.toString('latin1');
  const translated = text.replace(policyTag, (tag) =>
    tag.replace(/(\scontent\s*=\s*)(?:"([^"]*)"|'([^']*)')/i, (_all, name, double, single) => {
      const policy = (double ?? single).replaceAll('&#39;', "'").replaceAll('&quot;', '"').replaceAll('&amp;', '&');
      return `${name}"${translatePolicy(policy).replaceAll('"', '&quot;')}"`;
    }),
  );
  return text === translated ? page : Buffer.from(translated, 'latin1');
}
