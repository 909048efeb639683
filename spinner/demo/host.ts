import { standInForSuite } from '../../webcommon/demo/stand-in.ts';

standInForSuite('Spinner', '../spinner.html');
