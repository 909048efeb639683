/*
 * Runs the measurements one after another, so that they do not compete for the machine, and prints
 * each result as it is reported.
 */
import { benchClass } from './class.ts';
import { benchDice } from './dice.ts';
import { benchGestures } from './gestures.ts';
import { benchHub } from './hub.ts';
import { benchInk } from './ink.ts';
import { benchLauncher } from './launcher.ts';
import { lineOf, type Report } from './measure.ts';
import { benchMicroApp } from './micro-app.ts';
import { benchSpinner } from './spinner.ts';
import { benchSpotlight } from './spotlight.ts';
import { benchDeskhostCall, benchStart } from './suite.ts';
import { benchTimer } from './timer.ts';
import { benchWeb } from './web.ts';
import { benchWidget } from './widget.ts';

const benches: Readonly<Record<string, (report: Report) => Promise<void>>> = {
  deskhost: benchDeskhostCall,
  start: benchStart,
  class: benchClass,
  dice: benchDice,
  gestures: benchGestures,
  hub: benchHub,
  ink: benchInk,
  'micro-app': benchMicroApp,
  spinner: benchSpinner,
  launcher: benchLauncher,
  spotlight: benchSpotlight,
  timer: benchTimer,
  web: benchWeb,
  widget: benchWidget,
};

const wanted = process.argv.slice(2);
for (const [name, bench] of Object.entries(benches)) {
  // Without names everything runs. With names the order is still that of the table, and a name
  // that is no key selects nothing.
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  await bench((measure) => console.log(lineOf(measure)));
}
// Ends the process even if a handle is still open. A missed aim shows in its line, not in the exit
// code.
process.exit();
