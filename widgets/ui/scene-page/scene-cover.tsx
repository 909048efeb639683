import { useState } from 'react';
import type { BridgedWindow } from '#bridge';
import { classes } from '#design';
import type { WidgetInstance } from '#hub';
import '../splash/splash.css';

/** Covers the page from when the host's splash screen ends until the scene is visible for the first time. */
export function SceneCover({ isSceneSeen }: { isSceneSeen: boolean }) {
  // Read the window's configuration, because the page isn't connected to the hub yet.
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
