import { Component, type ReactNode, Suspense } from 'react';

export interface SceneFrameProps {
  /** Names the widget in the log. */
  name: string;
  children: ReactNode;
}

/**
 * Holds a scene that loads by itself. Without a graphics card, or when something of it can't be loaded, the widget's icon
 * stands in its place, and the page around goes on.
 */
export class SceneFrame extends Component<SceneFrameProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error(`[${this.props.name}] The scene can't be shown`, error);
  }

  override render() {
    if (this.state.hasFailed) return <img className="scene-missing" src="./icon.svg" alt="" />;
    return <Suspense fallback={null}>{this.props.children}</Suspense>;
  }
}
