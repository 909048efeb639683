import { demoOf } from '../../webcommon/demo/vite.mjs';

/**
 * The Timer without the suite: `npx vite --config timer/demo/vite.config.mjs`, then open /demo/. /faces.html shows all
 * faces.
 */
export default demoOf('timer', ['timer.html', 'demo/index.html', 'faces.html']);
