import { demoOf } from '../../webcommon/demo/vite.mjs';

/** The Spinner without the suite: `npx vite --config spinner/demo/vite.config.mjs`, then open /demo/. */
export default demoOf('spinner', ['spinner.html', 'demo/index.html']);
