import { StoreSlice } from '../../store/store-slice.ts';

export type AnnotateTheme = 'dark' | 'light';

/** What is to be seen of the bar and the ink. */
export interface ControlsState {
  showControls: boolean;
  showDrawings: boolean;
  showPencil: boolean;
  theme: AnnotateTheme;
  /** The stored preferences are on their way. Until they are there nothing is stored. */
  loading: boolean;
  /** Annotate is closed, not just hidden: the next opening begins with the stored preferences. */
  isControlBarClosed: boolean;
}

export const defaultControls: Readonly<ControlsState> = {
  showControls: false,
  showDrawings: false,
  showPencil: true,
  theme: 'dark',
  loading: false,
  isControlBarClosed: true,
};

export class ControlsSlice extends StoreSlice<'controls', ControlsState> {
  readonly actions = {
    setLoading: (loading: boolean) => this.store.setState({ loading }),
    setShowControls: (showControls: boolean) => this.store.setState({ showControls }),
    setShowDrawings: (showDrawings: boolean) => this.store.setState({ showDrawings }),
    setTheme: (theme: AnnotateTheme) => this.store.setState({ theme }),
    setControlBarClosed: (isControlBarClosed: boolean) => this.store.setState({ isControlBarClosed }),
  };
}
