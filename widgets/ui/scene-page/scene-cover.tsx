import { useState } from 'react';
import { classes } from '#design';
import type { WidgetSDK } from '#hub/sdk';
import '../splash/splash.css';

export interface SceneCoverProps {
  sdk: Pick<WidgetSDK, 'meta'>;
  /** There is something on the table, and it can be seen. */
  isSceneSeen: boolean;
}

/** Goes on where the host's splash ends, until the scene has something to show for the first time. */
export function SceneCover({ sdk, isSceneSeen }: SceneCoverProps) {
  const name = sdk.meta.use((meta) => meta.name);
  const [hasBeenSeen, setHasBeenSeen] = useState(isSceneSeen);
  if (isSceneSeen && !hasBeenSeen) setHasBeenSeen(true);
  return (
    <div
      className={classes('widget-splash scene-cover', hasBeenSeen && 'scene-cover-gone')}
      data-state="loading"
      aria-hidden="true"
    >
      <img src="./icon.svg" alt="" />
      <p className="name">{name}</p>
      <div className="progress">
        <i />
        <i />
        <i />
      </div>
    </div>
  );
}
