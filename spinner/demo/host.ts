import { mockSuite } from '../../webcommon/demo/mock-suite.ts';

mockSuite('Spinner', '../spinner.html');
