import type { CryptoAdapter, SigningKeys } from './crypto-adapter.ts';

/** Each adapter's unused pair, ready for the next channel: making one would hold a channel's opening up for long. */
const spares = new WeakMap<CryptoAdapter, Promise<SigningKeys>>();

/** Called by whoever is going to issue tokens; a page never does, and so never pays for a pair. */
export function prepareSigningKeys(crypto: CryptoAdapter): Promise<SigningKeys> {
  let spare = spares.get(crypto);
  if (!spare) {
    const made = crypto.generateJwtKeyPair();
    spares.set(crypto, made);
    // The failure belongs to whoever takes the pair; the next one tries again.
    made.catch(() => spares.get(crypto) === made && spares.delete(crypto));
    spare = made;
  }
  return spare;
}

/** Hands out the ready pair, to one taker only, and starts on the next. */
export async function takeSigningKeys(crypto: CryptoAdapter): Promise<SigningKeys> {
  const keys = prepareSigningKeys(crypto);
  spares.delete(crypto);
  const taken = await keys;
  prepareSigningKeys(crypto);
  return taken;
}
