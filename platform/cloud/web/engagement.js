// The desktop suite gives its pages a bridge; in an ordinary browser there is none.
const bridge = window.deskhost;
const helpAddress = 'https://support.quilvane.example/';
const rows = [...document.querySelectorAll('li')];
/**
 * Holds one count per row in the order of the list, so an index means the same answer in `rows`
 * and `counts`.
 */
const counts = rows.map(() => 0);

for (const [index, row] of rows.entries()) {
  row.querySelector('[data-answer]').addEventListener('click', () => {
    counts[index] += 1;
    show();
  });
}
document.querySelector('[data-reset]').addEventListener('click', () => {
  counts.fill(0);
  show();
});
document.querySelector('[data-help]').addEventListener('click', () => {
  if (bridge) bridge.openZTExternalLink(helpAddress);
  else open(helpAddress);
});
// Without a bridge the whole chain is skipped and the status stays empty.
bridge?.getNetworkStatus().then((online) => {
  const status = document.querySelector('[data-status]');
  status.textContent = online ? '' : status.dataset.status;
});

function show() {
  // The 1 avoids 0 / 0 before the first answer. Counts of 3, 1 and 0 give shares of 0.75, 0.25 and
  // 0.
  const all = counts.reduce((sum, count) => sum + count, 0) || 1;
  for (const [index, row] of rows.entries()) {
    row.querySelector('meter').value = counts[index] / all;
    row.querySelector('output').textContent = counts[index];
  }
}
