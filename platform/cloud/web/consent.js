/** Asks the visitor for her consent. The server inserts `texts`, `language` and `domain` before this script. */

const style = `
:host { all: initial; position: fixed; z-index: 2000; inset-block-end: 16px; inset-inline-start: 16px; inline-size: min(380px, calc(100vw - 32px)); }
section { box-sizing: border-box; padding: 20px; border-radius: 12px; background: #fff; color: #49494c; box-shadow: 0 4px 8px rgb(0 0 0 / 25%), 0 0 0 1px #d7d7d7; font: 14px/1.5 "Noto Sans", system-ui, sans-serif; }
h2 { margin: 0 0 4px; color: #282036; font-size: 16px; }
p { margin: 0 0 12px; }
label { display: flex; align-items: center; gap: 8px; margin-bottom: 16px; cursor: pointer; }
input { inline-size: 18px; block-size: 18px; margin: 0; accent-color: #7d3f98; }
div { display: flex; flex-wrap: wrap; gap: 8px; }
button { flex: 1 1 auto; min-block-size: 36px; padding: 6px 14px; border: 1px solid #7d3f98; border-radius: 18px; background: #fff; color: #7d3f98; font: inherit; font-weight: 600; cursor: pointer; }
button:hover { background: #f6f1ff; }
button.first { background: #7d3f98; color: #fff; }
button.first:hover { background: #5d3c7a; }
section:focus { outline: 0; }
:is(button, input):focus-visible { outline: 2px solid #1573d4; outline-offset: 2px; }
@media (max-width: 414px) { :host { inset-block-end: 8px; inset-inline-start: 8px; inline-size: calc(100vw - 16px); } }`;

const banner = document.createElement('quilvane-consent');
banner.lang = language;
banner.dir = language === 'ar' ? 'rtl' : 'ltr';
/**
 * The shadow root keeps the page's style rules out of the banner, and the banner's plain selectors
 * such as `p` and `button` out of the page.
 */
const root = banner.attachShadow({ mode: 'open' });
/**
 * Creates an element, sets its properties, appends it and returns it, so that the result can serve
 * as the parent of the next call.
 */
const add = (parent, name, properties = {}) =>
  parent.appendChild(Object.assign(document.createElement(name), properties));
add(root, 'style', { textContent: style });
const box = add(root, 'section', { ariaLabel: texts.cookies });
add(box, 'h2', { textContent: texts.cookies });
add(box, 'p', { textContent: texts.cookiesMeaning });
const choice = add(box, 'label');
const statistics = add(choice, 'input', { type: 'checkbox' });
choice.append(texts.statistics);
const buttons = add(box, 'div');
add(buttons, 'button', { textContent: texts.onlyNecessary, onclick: () => decide(false, 'CookiebotOnDecline') });
add(buttons, 'button', {
  textContent: texts.allowSelection,
  // The box is read at the click, not when the button is made. If it isn't ticked, the event is
  // still the accepting one, but the stored value has `statistics:false`.
  onclick: () => decide(statistics.checked, 'CookiebotOnAccept'),
});
add(buttons, 'button', {
  textContent: texts.allowAll,
  className: 'first',
  onclick: () => decide(true, 'CookiebotOnAccept'),
});
// The page's keyboard shortcuts must not work in the banner.
for (const name of ['keydown', 'keyup']) banner.addEventListener(name, (event) => event.stopPropagation());
document.body.append(banner);
// A section can't take the focus by itself; -1 lets the script focus it without adding it to the
// tab order.
box.tabIndex = -1;
box.focus({ preventScroll: true });

/**
 * Stores the choice, removes the banner and only then tells the page, so listeners to the event
 * already find the new cookie.
 */
function decide(allowsStatistics, event) {
  // The keys have no quotes, so this isn't JSON and JSON.parse would reject it. Only `statistics`
  // varies.
  const value = `{necessary:true,preferences:false,statistics:${allowsStatistics},marketing:false,ver:1}`;
  // Max-Age counts in seconds: 365 days are 31,536,000.
  const year = 365 * 24 * 60 * 60;
  // biome-ignore lint/suspicious/noDocumentCookie: the suite's browser window has no Cookie Store API for other names.
  document.cookie = `CookieConsent=${encodeURIComponent(value)}; Domain=${domain}; Path=/; Max-Age=${year}; SameSite=Lax`;
  banner.remove();
  window.dispatchEvent(new Event(event));
}
