import { StoreSlice } from '../../store/store-slice.ts';
import { ColorOption, HighlighterColor, type Ink, PenColor } from '../vocabulary/index.ts';

/** The four colours of each ink, and which of them is selected: `penColor1`, `penColorSelectedIndex` and so on. */
export type ColorsState = { [Field in `${Ink}Color${ColorOption}`]: string } & {
  [Field in `${Ink}ColorSelectedIndex`]: number;
};

export const defaultColors: Readonly<ColorsState> = {
  ...slots('pen', [PenColor.red, PenColor.blue, PenColor.green, PenColor.black]),
  ...slots('pencil', [PenColor.red, PenColor.blue, PenColor.green, PenColor.black]),
  ...slots('highlighter', [
    HighlighterColor.pink,
    HighlighterColor.yellow,
    HighlighterColor.green,
    HighlighterColor.blue,
  ]),
  penColorSelectedIndex: ColorOption.fourth,
  pencilColorSelectedIndex: ColorOption.fourth,
  highlighterColorSelectedIndex: ColorOption.second,
};

export class ColorsSlice extends StoreSlice<'color', ColorsState> {
  readonly actions = {
    setState: (colors: ColorsState) => this.store.setState(colors),
    selectColor: (ink: Ink, option: number) => this.store.setState({ [`${ink}ColorSelectedIndex`]: option }),
    setColor: (ink: Ink, color: string, option: number = ColorOption.first) =>
      this.store.setState({ [`${ink}Color${slotOf(option)}`]: color }),
    getCurrentColor: (ink: Ink) => currentColor(this.store.getState(), ink),
  };
}

/** Returns the selected colour. */
function currentColor(colors: ColorsState, ink: Ink): string {
  return colors[`${ink}Color${slotOf(colors[`${ink}ColorSelectedIndex`])}`];
}

/** An invalid index counts as the last one. */
function slotOf(option: number): ColorOption {
  return option === 1 || option === 2 || option === 3 ? option : ColorOption.fourth;
}

function slots<Name extends Ink>(ink: Name, colors: readonly string[]) {
  return Object.fromEntries(colors.map((color, index) => [`${ink}Color${index + 1}`, color])) as {
    [Field in `${Name}Color${ColorOption}`]: string;
  };
}
