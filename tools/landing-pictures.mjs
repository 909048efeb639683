import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { extname, join, normalize } from 'node:path';
import { chromium } from 'playwright-core';
import { build } from './build.mjs';
import { findBrowser, project } from './setup.mjs';

/**
 * `node tools/landing-pictures.mjs` takes the pictures and videos of the landing pages from the Spinner and the Timer
 * themselves, and writes them beside the apps' other files. The videos need `ffmpeg`.
 */
const size = { width: 1280, height: 720 };
const framesPerSecond = 25;

const effect = (fileName) => ({ fileName, displayName: fileName });
const pupils = ['Ada', 'Ben', 'Chloe', 'Diego', 'Emma', 'Farid', 'Grace', 'Hiro', 'Ivy', 'Jonas', 'Kim', 'Leila'];
const list = (id, name, titles) => ({
  id,
  list_name: name,
  list_value: titles.map((title) => ({ title, color: '' })),
  last_accessed_date: 100 - id,
  settings: {
    celebration: effect('fireworks'),
    sound: effect('none'),
    spinDuration: 3,
    displaySelection: true,
    repeatSelection: true,
  },
  style: { id: '0' },
});
const spinner = {
  editWindow: 'Empty',
  addEditSpinner: { selectedSpinnerListId: 1, isEdit: false, lastSelectedId: 2 },
  spinnerList: [list(1, 'Class 4b', pupils), list(2, 'Warm-ups', ['Riddle', 'Song', 'Stretching', 'Word of the day'])],
};
const timer = { appMode: 'Timer', timerCelebration: effect('fireworks'), timerSound: effect('none') };

/** The pictures: the app, its settings, the steps before the picture, and the file. */
const pictures = [
  ['spinner', spinner, async () => {}, 'spin_dial.jpg'],
  ['spinner', spinner, editList, 'spinner_list_editor.jpg'],
  ['spinner', spinner, (app) => app.locator('#settings-drawer-icon').click(), 'spinner_settings.jpg'],
  [
    'timer',
    { ...timer, showTimerClockType: true, timerTime: { hours: 0, minutes: 5, seconds: 0 } },
    async () => {},
    'analog_minutes.jpg',
  ],
  ['timer', { ...timer, appMode: 'Clock' }, openTimerSettings, 'clock_image.jpg'],
  ['timer', { ...timer, appMode: 'Stopwatch' }, openTimerSettings, 'stopwatch_image.jpg'],
];

/** The videos: the same, and their length in seconds. */
const films = [
  ['spinner', spinner, (app) => app.locator('#spinnerCircleInner').click(), 'spinner_video.webm', 7],
  [
    'timer',
    { ...timer, timerTime: { hours: 0, minutes: 0, seconds: 5 } },
    (app) => app.locator('#play-icon-button').click(),
    'timer_video.webm',
    8,
  ],
];

const folder = join(await build({ production: true }), 'dist-deskhost');
const server = createServer(answer).listen(0, '127.0.0.1');
await new Promise((resolve) => server.once('listening', resolve));
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  for (const picture of pictures) await takePicture(...picture);
  for (const film of films) await takeFilm(...film);
} finally {
  await browser.close();
  server.close();
}

async function takePicture(app, settings, prepare, file) {
  const { page, frame } = await open(app, settings, { width: 1280, height: 800 });
  await prepare(frame);
  await page.waitForTimeout(1500);
  await page.screenshot({ path: target(app, file), type: 'jpeg', quality: 82 });
  await page.close();
}

/** The page's clock stands still while a frame is captured, so the video is smooth even if this computer is slow. */
async function takeFilm(app, settings, begin, file, seconds) {
  const { page, frame } = await open(app, settings, size);
  const pictures = mkdtempSync(join(tmpdir(), 'landing-film-'));
  await page.clock.pauseAt(Date.now() + 1000);
  await begin(frame);
  for (let picture = 0; picture < seconds * framesPerSecond; picture += 1) {
    await frame.evaluate(moveAnimations, 1000 / framesPerSecond);
    await page.clock.runFor(1000 / framesPerSecond);
    await page.screenshot({ path: join(pictures, `${String(picture).padStart(4, '0')}.png`) });
  }
  await page.close();
  const { status, error } = spawnSync(
    'ffmpeg',
    ['-y', '-loglevel', 'error', '-framerate', `${framesPerSecond}`, '-i', join(pictures, '%04d.png')]
      .concat(['-c:v', 'libvpx-vp9', '-crf', '40', '-b:v', '0', '-row-mt', '1', '-pix_fmt', 'yuv420p'])
      .concat(target(app, file)),
    { stdio: 'inherit' },
  );
  rmSync(pictures, { recursive: true });
  if (status !== 0) throw error ?? new Error(`ffmpeg ended with ${status}`);
}

/** Runs in the page: what the browser animates by itself doesn't heed the page's clock. */
function moveAnimations(milliseconds) {
  for (const animation of document.getAnimations()) {
    animation.pause();
    const time = Number(animation.currentTime ?? 0) + milliseconds;
    if (time >= Number(animation.effect?.getComputedTiming().endTime)) animation.finish();
    else animation.currentTime = time;
  }
}

/** The app in a page that stands in for the suite, as soon as it can be used. */
async function open(app, settings, viewport) {
  const page = await browser.newPage({ viewport });
  await page.clock.install();
  await page.goto(
    `http://127.0.0.1:${server.address().port}/host/${app}?${encodeURIComponent(JSON.stringify(settings))}`,
  );
  const frame = page.frames().at(-1);
  await frame.locator('#root button').first().waitFor();
  await page.evaluate(() => document.fonts.ready);
  await page.waitForTimeout(500);
  return { page, frame };
}

async function editList(app) {
  await app.locator('#SpinnerListButton').click();
  await app.locator('#edit-list-button-0').click();
}

async function openTimerSettings(app) {
  await app.locator('.settingsIcon').click();
}

function target(app, file) {
  const own = join(project, app, 'public/assets/landingPage');
  mkdirSync(own, { recursive: true });
  return join(own, file);
}

function answer({ url }, response) {
  const { pathname, search } = new URL(url, 'http://here');
  const [, kind, app] = pathname.split('/');
  if (kind === 'host') {
    response.setHeader('content-type', 'text/html');
    return response.end(hostPage(app, JSON.parse(decodeURIComponent(search.slice(1)))));
  }
  try {
    const types = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css', '.svg': 'image/svg+xml' };
    response.setHeader('content-type', types[extname(pathname)] ?? 'application/octet-stream');
    response.end(readFileSync(join(folder, normalize(pathname))));
  } catch {
    response.writeHead(404).end();
  }
}

function hostPage(app, settings) {
  const record = JSON.stringify(JSON.stringify({ [app]: { 1: settings } }));
  const counts = { spinnerCount: 1, spinnerMaxCount: 4, timerCount: 1, timerMaxCount: 4, idList: [1] };
  return `<!doctype html><style>body { margin: 0 } iframe { display: block; width: 100vw; height: 100vh; border: 0 }</style><script>
    const tell = (message) => frames[0].postMessage(message, location.origin);
    window.deskhost = {
      getSignInStatus: async () => ({ signedIn: true }),
      getWidgetConfig: async () => ({}),
      getWidgetWindowIds: () => tell({ type: 'qvn.v1.windowIds', windowId: 1, idList: [1] }),
      secureStorageAction: async () => ${record},
      updateSpinnerSecureStorage() {},
      updateTimerSecureStorage() {},
      trackTelemetryEvent() {},
    };
    addEventListener('message', ({ data: { type } }) => {
      if (type === 'qvn.v1.appLocale') tell({ type, locale: 'en' });
      if (type === 'qvn.v1.appLoaded') tell({ type: 'qvn.v1.appCounts', ...${JSON.stringify(counts)} });
    });
  </script><iframe src="/${app}/${app}.html"></iframe>`;
}
