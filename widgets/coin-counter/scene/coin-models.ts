import { type CoinType, type Currency, coinTypesForCurrency } from '../coins/coin-types.ts';

const coinModelUrls = import.meta.glob<string>('./models/*.glb', { query: '?url', import: 'default', eager: true });

export function modelAddress(type: CoinType): string {
  return coinModelUrls[`./models/${type}.glb`]!;
}

export function modelAddresses(currency: Currency): string[] {
  return coinTypesForCurrency(currency).map(modelAddress);
}
