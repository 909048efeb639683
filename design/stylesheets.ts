// Latin comes last: where two faces hold a character, the later one draws it.
import './assets/noto-sans.css';
import '@fontsource/noto-sans/300.css';
import '@fontsource/noto-sans/400.css';
import '@fontsource/noto-sans/600.css';
import '@fontsource/noto-sans/700.css';
import './assets/tavlo_icon_24x24.css';
