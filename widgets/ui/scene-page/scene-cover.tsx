import { useState } from 'react';
import type { BridgedWindow } from '#bridge';
import { classes } from '#design';
import type { WidgetInstance } from '#hub';
import '../splash/splash.css';

/** Goes on where the host's splash ends, until the scene has something to show for the first time. */
export function SceneCover({ isSceneSeen }: { isSceneSeen: boolean }) {
  // The page is seen before it has connected with the hub.
  const config: Partial<WidgetInstance> = (window as BridgedWindow).deskhostWidget?.config ?? {};
  const { name = document.title, icon = './icon.svg', splashIcon = icon } = config;
  const [hasBeenSeen, setHasBeenSeen] = useState(isSceneSeen);
  if (isSceneSeen && !hasBeenSeen) setHasBeenSeen(true);
  return (
    <div
      className={classes('widget-splash scene-cover', hasBeenSeen && 'scene-cover-gone')}
      data-state="loading"
      aria-hidden="true"
    >
      <img src={splashIcon} alt="" />
      <p className="name">{name}</p>
      <div className="progress">
        <i />
        <i />
        <i />
      </div>
    </div>
  );
}
