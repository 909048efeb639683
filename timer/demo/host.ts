import { mockSuite } from '../../webcommon/demo/stand-in.ts';

mockSuite('Timer', '../timer.html');
