import { standInForSuite } from '../../webcommon/demo/stand-in.ts';

standInForSuite('Timer', '../timer.html');
