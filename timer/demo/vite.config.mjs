import { demoOf } from '../../webcommon/demo/vite.mjs';

/**
 * The Timer without the suite: `npx vite --config timer/demo/vite.config.mjs`, then open /demo/. All faces at once stand
 * at /faces.html.
 */
export default demoOf('timer', ['timer.html', 'demo/index.html', 'faces.html']);
