import type { CryptoAdapter, SigningKeys } from './crypto-adapter.ts';

/** An unused key pair of each adapter, for the next channel, because creating one takes long. */
const spares = new WeakMap<CryptoAdapter, Promise<SigningKeys>>();

/** Creates a spare key pair. Only for the side that issues tokens: pages never do, so they don't need one. */
export function prepareSigningKeys(crypto: CryptoAdapter): Promise<SigningKeys> {
  let spare = spares.get(crypto);
  if (!spare) {
    const made = crypto.generateJwtKeyPair();
    spares.set(crypto, made);
    // The caller that takes the pair gets the error. The next call tries again.
    made.catch(() => spares.get(crypto) === made && spares.delete(crypto));
    spare = made;
  }
  return spare;
}

/** Returns the spare key pair, which no other caller gets, and creates the next one. */
export async function takeSigningKeys(crypto: CryptoAdapter): Promise<SigningKeys> {
  const keys = prepareSigningKeys(crypto);
  spares.delete(crypto);
  const taken = await keys;
  prepareSigningKeys(crypto);
  return taken;
}
