import { Component, type ReactNode, Suspense } from 'react';
import './scene-page.css';

export interface SceneFrameProps {
  /** The widget's name in the log. */
  name: string;
  /** Shown with the widget's icon if there is no scene. */
  missingText: string;
  children: ReactNode;
}

/**
 * Contains a scene that is loaded separately. If that fails, or if there is no graphics card, the widget's icon and
 * a sentence are shown instead, and the rest of the page keeps working.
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
    if (this.state.hasFailed) {
      return (
        <div className="scene-missing">
          <img src="./icon.svg" alt="" />
          <p>{this.props.missingText}</p>
        </div>
      );
    }
    return <Suspense fallback={null}>{this.props.children}</Suspense>;
  }
}
