// An address of an app opens the app and leaves the browser on this page, which then has nothing more to ask.
const [choice, done] = ['[data-choice]', '[data-done]'].map((selector) => document.querySelector(selector));

choice.querySelector('form').addEventListener('submit', () => {
  setTimeout(() => {
    choice.hidden = true;
    done.hidden = false;
    done.querySelector('h1').focus();
  }, 1000);
});

// The browser may show the page again as it was left.
addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  choice.hidden = false;
  done.hidden = true;
});
