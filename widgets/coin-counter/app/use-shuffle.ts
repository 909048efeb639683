import { useCallback, useEffect, useRef, useState } from 'react';
import { useNextFrame } from '#widgets/ui/scene-page';
import { generateCoinSet } from '../coins/coin-set.ts';
import type { Currency } from '../coins/coin-types.ts';
import { type CoinChoice, chosenCoins, localStore } from './stores.ts';

const SHUFFLE_TIME = 200;

/** Puts new sets of coins on the table. A set stays hidden until the coins' models are loaded. */
export function useShuffle(assetsReadyCurrency: Currency | undefined, onStart: () => void) {
  const isFlipping = localStore.useStore((state) => state.isFlipping);
  const [shownSet, setShownSet] = useState(chosenCoins);
  const [coinsGenerated, setCoinsGenerated] = useState(false);
  const [hasShuffledOnce, setHasShuffledOnce] = useState(false);
  const [coinViewVisible, setCoinViewVisible] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const reveal = useNextFrame();
  useEffect(() => () => clearTimeout(timer.current), []);

  const shuffle = useCallback(
    (choice: CoinChoice, delay = SHUFFLE_TIME) => {
      if (localStore.getState().isFlipping) return;
      clearTimeout(timer.current);
      reveal.cancel();
      setShownSet(choice);
      setCoinViewVisible(false);
      setCoinsGenerated(false);
      localStore.setState({ isFlipping: true, showingCoins: false, coins: [], correctTotal: 0 });
      timer.current = setTimeout(() => {
        const { coins, total } = generateCoinSet(choice.numberOfCoins, choice.currency, choice.coinSide);
        localStore.setState({ coins, correctTotal: total, showingCoins: true, isFlipping: false });
        setHasShuffledOnce(true);
        setCoinsGenerated(true);
      }, delay);
      onStart();
    },
    [reveal, onStart],
  );

  useEffect(() => {
    if (coinsGenerated && !isFlipping && assetsReadyCurrency === shownSet.currency) {
      reveal.request(() => setCoinViewVisible(true), 2);
    }
  }, [coinsGenerated, isFlipping, assetsReadyCurrency, shownSet.currency, reveal]);

  return { shuffle, shownSet, coinViewVisible, isBusy: isFlipping || !hasShuffledOnce };
}
