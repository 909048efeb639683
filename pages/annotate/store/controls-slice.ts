import { StoreSlice } from '../../store/store-slice.ts';

export type AnnotateTheme = 'dark' | 'light';

/** Which parts of Annotate are visible. */
export interface ControlsState {
  showControls: boolean;
  showDrawings: boolean;
  showPencil: boolean;
  theme: AnnotateTheme;
  /** True while the stored preferences are being loaded. Changes aren't saved until then. */
  loading: boolean;
  /** Whether Annotate is closed, not just hidden. The next opening then loads the stored preferences again. */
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
