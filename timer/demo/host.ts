import { mockSuite } from '../../webcommon/demo/mock-suite.ts';

mockSuite('Timer', '../timer.html');
