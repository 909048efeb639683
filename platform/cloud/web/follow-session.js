// A page about a teacher must not stay on the screen after she has signed out, or a colleague has signed in. Each
// session has its own anti-forgery token.
const token = () => /(?:^|; )XSRF-TOKEN=([^;]*)/.exec(document.cookie)?.[1];
const tokenOfPage = token();

setInterval(() => {
  if (token() !== tokenOfPage) location.reload();
}, 2000);
