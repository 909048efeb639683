// The address of an app opens the app, but this page stays in the browser. It hides its question then.
const [choice, done] = ['[data-choice]', '[data-done]'].map((selector) => document.querySelector(selector));

choice.querySelector('form').addEventListener('submit', () => {
  setTimeout(() => {
    choice.hidden = true;
    done.hidden = false;
    done.querySelector('h1').focus();
  }, 1000);
});

// Reset the page when the browser restores it from its cache.
addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  choice.hidden = false;
  done.hidden = true;
});
