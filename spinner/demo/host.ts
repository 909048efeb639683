import { mockSuite } from '../../webcommon/demo/stand-in.ts';

mockSuite('Spinner', '../spinner.html');
