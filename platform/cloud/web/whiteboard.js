// The desktop suite gives its pages a bridge; in an ordinary browser the board lives in the page's own storage.
const bridge = window.deskhost;
const canvas = document.querySelector('canvas');
const pen = canvas.getContext('2d');
const status = document.querySelector('[data-status]');
const code = document.querySelector('[data-code]');
const fullscreen = document.querySelector('[data-do=fullscreen]');
const share = document.querySelector('[data-do=share]');
const shared = document.querySelector('video');
const notSaved = document.querySelector('dialog');
const texts = JSON.parse(document.body.dataset.texts);
const documentName = 'whiteboard';

let strokes = [];
/** What was on the board before it was made new. */
let cleared = [];
let drawing;
let saving;
let isChoosing = false;

const actions = {
  async undo() {
    if (strokes.length > 0) strokes.pop();
    else if (cleared.length > 0) [strokes, cleared] = [cleared, []];
    else return;
    if (strokes.length > 0) changed();
    else await forget();
  },
  async clear() {
    if (strokes.length > 0) cleared = strokes;
    strokes = [];
    await forget();
  },
  async share() {
    if (shared.srcObject) {
      for (const track of shared.srcObject.getTracks()) track.stop();
      showShared(null);
      return;
    }
    // The choice may take a moment to appear, and a second press would ask again behind it.
    if (isChoosing) return;
    isChoosing = true;
    try {
      const stream = await navigator.mediaDevices.getDisplayMedia({ video: true });
      stream.getVideoTracks()[0].addEventListener('ended', () => showShared(null));
      showShared(stream);
    } catch (error) {
      // Whoever closes the choice shares nothing, which is no fault.
      if (error.name !== 'NotAllowedError') status.textContent = `${texts.cannotShare}: ${error.message}`;
    } finally {
      isChoosing = false;
    }
  },
  fullscreen: () => bridge.toggleFullscreen(),
  help: () => (bridge ? bridge.openZTExternalLink(helpAddress) : open(helpAddress)),
};

const helpAddress = 'https://support.quilvane.example/';

canvas.addEventListener('pointerdown', (event) => {
  canvas.setPointerCapture(event.pointerId);
  drawing = { color: document.querySelector('[name=pen]:checked').value, points: [pointOf(event)] };
  strokes.push(drawing);
  draw();
});
canvas.addEventListener('pointermove', (event) => {
  if (!drawing) return;
  for (const each of event.getCoalescedEvents?.() ?? [event]) drawing.points.push(pointOf(each));
  draw();
});
for (const end of ['pointerup', 'pointercancel']) {
  canvas.addEventListener(end, () => {
    if (drawing) changed();
    drawing = undefined;
  });
}
for (const button of document.querySelectorAll('[data-do]')) {
  button.addEventListener('click', () => actions[button.dataset.do]());
}
code.addEventListener('change', async () => {
  const text = code.value.trim();
  await (text ? bridge?.saveProjectCode(text) : bridge?.deleteProjectCode());
});
new ResizeObserver(() => {
  canvas.width = canvas.clientWidth * devicePixelRatio;
  canvas.height = canvas.clientHeight * devicePixelRatio;
  draw();
}).observe(canvas);

/** Saves wait for it, or what is drawn meanwhile would take the kept board's place. */
const lastBoard = openLastBoard();
// biome-ignore lint/correctness/useHookAtTopLevel: the bridge's name for it; there is no React here
bridge?.useWhiteboardCloseListener(listen);
start();

async function openLastBoard() {
  if (!bridge) {
    show(localStorage.getItem(documentName));
    return;
  }
  const kept = await bridge.readWhiteboardFile();
  if (kept.success) show(new TextDecoder().decode(kept.data));
}

async function start() {
  navigator.serviceWorker?.register('/whiteboard-worker.js').catch((error) => console.warn('No offline board:', error));
  if (!bridge) return;
  fullscreen.hidden = false;
  showFullscreen(await bridge.getFullscreenStatus());
  const { success, projectCode } = await bridge.readProjectCode();
  if (success) code.value = projectCode;
  if (!(await bridge.getNetworkStatus())) status.textContent = texts.offline;
}

/** The suite tells of the full screen, and asks before it closes or reloads the window. */
async function listen(text) {
  const { message, isFullscreen } = JSON.parse(text);
  if (message === 'zt-fullscreen-status-changed') showFullscreen(isFullscreen);
  if (message !== 'zt-whiteboard-close') return;
  bridge.whiteboardCloseReceived();
  while (!(await save()) && (await wantsAnotherTry())) {}
  bridge.allowWhiteboardWindowClose(true);
}

/** The disk may be full. Only the teacher can say that the board may go all the same. */
function wantsAnotherTry() {
  notSaved.returnValue = 'retry';
  notSaved.showModal();
  return new Promise((resolve) => {
    notSaved.addEventListener('close', () => resolve(notSaved.returnValue !== 'leave'), { once: true });
  });
}

function showFullscreen(isFullscreen) {
  fullscreen.setAttribute('aria-pressed', String(isFullscreen));
}

function showShared(stream) {
  shared.srcObject = stream;
  shared.hidden = !stream;
  share.textContent = stream ? texts.stopSharing : texts.shareScreen;
}

function changed() {
  draw();
  clearTimeout(saving);
  saving = setTimeout(save, 500);
}

/** An empty board is none that is kept. */
async function forget() {
  draw();
  clearTimeout(saving);
  if (bridge) await bridge.deleteWhiteboardFile();
  else localStorage.removeItem(documentName);
  status.textContent = texts.newBoard;
}

/** Answers whether everything on the board is kept. */
async function save() {
  clearTimeout(saving);
  if (strokes.length === 0) return true;
  try {
    await lastBoard;
    const text = JSON.stringify({ version: 1, strokes });
    if (!bridge) localStorage.setItem(documentName, text);
    const result = await bridge?.saveWhiteboardFile(documentName, new TextEncoder().encode(text));
    if (result?.success === false) throw new Error(result.message);
    status.textContent = texts.saved;
    return true;
  } catch (error) {
    status.textContent = `${texts.notSaved}: ${error.message}`;
    return false;
  }
}

/** Below what has been drawn since the page was there. */
function show(text) {
  try {
    strokes = [...(JSON.parse(text)?.strokes ?? []), ...strokes];
  } catch {
    status.textContent = texts.unreadable;
  }
  draw();
}

function pointOf(event) {
  const { left, top } = canvas.getBoundingClientRect();
  return [Math.round(event.clientX - left), Math.round(event.clientY - top)];
}

function draw() {
  pen.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0);
  pen.clearRect(0, 0, canvas.width, canvas.height);
  Object.assign(pen, { lineWidth: 4, lineCap: 'round', lineJoin: 'round' });
  for (const { color, points } of strokes) {
    pen.strokeStyle = color;
    pen.beginPath();
    pen.moveTo(...points[0]);
    for (const point of points) pen.lineTo(...point);
    pen.stroke();
  }
}
