import { build, type Rollup } from 'vite';
import { expect, test } from 'vitest';

test("a page's bundle contains only its own texts: English directly, other languages as separate files", async () => {
  const entry = `
    import { useFormatter } from '#i18n/design';
    import { diceMessages } from '#i18n/widgets/dice';
    console.log(useFormatter, diceMessages);`;
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    plugins: [
      {
        name: 'entry',
        resolveId: (id) => (id === 'entry.ts' ? `${import.meta.dirname}/entry.ts` : null),
        load: (id) => (id.endsWith('/entry.ts') ? entry : null),
      },
    ],
    build: { write: false, minify: false, rollupOptions: { input: 'entry.ts', external: /^(react|intl)/ } },
  })) as Rollup.RollupOutput;
  const scripts = built.output.filter((part) => part.type === 'chunk');
  const holding = (text: string) =>
    scripts.filter((script) => script.code.includes(text)).map((script) => script.isEntry);
  expect(holding('Dice Color')).toEqual([true]);
  expect(holding('Dice Colour')).toEqual([false]);
  expect(holding('Password must contain')).toEqual([]);
});
