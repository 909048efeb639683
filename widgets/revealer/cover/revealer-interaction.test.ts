/*
 * Checks the cover's state machine with plain numbers: no DOM and no real clock, since viewports
 * and times are passed in as arguments. Each test builds its own RevealerInteraction, feeds it
 * drags, arrows, wheel turns or remote states, and reads back direction, covered length and locked
 * axis. Lengths are mostly compared with a tolerance, because the cover stores a fraction and
 * multiplies it by the viewport size again.
 */
import { describe, expect, test } from 'vitest';
import { type CoverArrow, RevealerInteraction } from './revealer-interaction.ts';

/**
 * Without a constraintViewport the limits are measured on this same screen, so the 48 and 4 pixel
 * distances apply unscaled.
 */
const screen = { width: 1920, height: 1080 };

/** Simulates a drag in several steps, as the gesture recognisers report it. */
function drag(cover: RevealerInteraction, ...pieces: [dx: number, dy: number][]) {
  cover.beginPointerGesture();
  // Only the result of the last piece is returned, so at least one piece is needed.
  return pieces.map(([dx, dy]) => cover.movePointerBy(dx, dy, screen)).at(-1)!;
}

/**
 * A length below the full 1080 also locks the vertical axis, as the initial direction is
 * bottom-to-top.
 */
function opened(extent: number): RevealerInteraction {
  const cover = new RevealerInteraction();
  cover.setExtent(extent, screen);
  return cover;
}

describe('the first movement decides from which side the cover opens', () => {
  // The edge follows the pointer from the side it starts at: 9 to the right leaves 1920 - 9 = 1911
  // covered. On a tie the horizontal axis wins.
  test.each([
    ['to the right', [9, 2], 'right-to-left', 1911],
    ['to the left', [-9, 2], 'left-to-right', 1911],
    ['down', [2, 9], 'bottom-to-top', 1071],
    ['up', [2, -9], 'top-to-bottom', 1071],
    ['equally to the right and down', [8, 8], 'right-to-left', 1912],
  ] as const)('a drag %s', (_, [dx, dy], direction, extent) => {
    const cover = new RevealerInteraction();
    expect(drag(cover, [dx, dy]).moved).toBe(true);
    expect([cover.direction, cover.extent(screen)]).toEqual([direction, expect.closeTo(extent)]);
  });

  test.each([
    ['right', 'right-to-left', 1820],
    ['left', 'left-to-right', 1820],
    ['down', 'bottom-to-top', 980],
    ['up', 'top-to-bottom', 980],
  ] as const)('the %s arrow, after which the other axis is locked', (arrow, direction, extent) => {
    const cover = new RevealerInteraction();
    // With immediate set, the step is applied at once and no animation has to be advanced.
    cover.moveByArrow(arrow, 100, screen, 0, true);
    expect([cover.direction, cover.extent(screen)]).toEqual([direction, expect.closeTo(extent)]);
    const across: CoverArrow = arrow === 'up' || arrow === 'down' ? 'left' : 'up';
    expect(cover.moveByArrow(across, 100, screen, 0, true).moved).toBe(false);
  });

  test.each([
    [120, 'top-to-bottom'],
    [-120, 'bottom-to-top'],
  ])('scrolling by %i', (dy, direction) => {
    const cover = new RevealerInteraction();
    // moveByWheel sets direction and lock but leaves the covered length alone; 1080 - 120 = 960 is
    // only returned as the target.
    expect(cover.moveByWheel(0, dy, screen)).toMatchObject({ moved: true, targetExtent: 960 });
    expect(cover.direction).toBe(direction);
  });
});

test("a drag of less than 8 pixels doesn't move the cover, and a longer one moves it by the full distance", () => {
  const cover = new RevealerInteraction();
  // The pieces add up to (7, 5), and the larger component, 7, is still below the threshold. One
  // more pixel reaches 8, and the edge then catches up on all 8.
  expect(drag(cover, [4, 0], [3, 5]).moved).toBe(false);
  expect(cover.movePointerBy(1, 0, screen)).toEqual({ moved: true, directionChanged: true });
  expect(cover.edgePosition(screen)).toBeCloseTo(8);
});

test('an open cover follows a new drag at once, but only along its own axis', () => {
  const cover = opened(500);
  // The axis is already locked to vertical, so no threshold applies and the 300 are dropped.
  // Moving up by 1 covers one pixel more.
  drag(cover, [300, -1]);
  expect(cover.extent(screen)).toBeCloseTo(501);
});

test.each([
  ['a cover that is open by 4 pixels closes', 1076, true, 1080],
  ['a cover that is open by 5 pixels stays open', 1075, true, 1075],
  ['a cover that is open by 4 pixels stays open if the drag was cancelled', 1076, false, 1076],
])('at the end of a drag, %s', (_, extent, allowSnap, expected) => {
  const cover = opened(extent);
  cover.beginPointerGesture();
  // Only the row that closes has an expected length different from its start, so this also checks
  // the returned flag.
  expect(cover.endPointerGesture(screen, allowSnap)).toBe(expected !== extent);
  expect(cover.extent(screen)).toBeCloseTo(expected);
  expect(cover.lockedAxis).toBe(expected === 1080 ? null : 'vertical');
});

// The miniature gives 48 / 1080 * 180 = 8. At a height of 40 the minimum exceeds the screen, so
// the full height is used.
test.each([
  ['48 pixels', undefined, screen, 48],
  ['0 without a screen to measure by', null, screen, 0],
  ['reduced in proportion on a miniature', screen, { width: 320, height: 180 }, 8],
  ['the whole height of a screen below 48 pixels', undefined, { width: 300, height: 40 }, 40],
])('the minimum height that stays covered is %s', (_, constraintViewport, viewport, least) => {
  const cover = new RevealerInteraction({ constraintViewport });
  cover.setExtent(-100, viewport);
  expect(cover.extent(viewport)).toBeCloseTo(least);
});

test('repeated arrow keys add up, and input is ignored during a reset', () => {
  const cover = new RevealerInteraction();
  cover.moveByArrow('down', 100, screen, 0, false);
  // The second step starts from the pending target 980, not from the current length, and so aims
  // at 880. It also restarts the clock at 100, which is why the animation ends at 350.
  cover.moveByArrow('down', 100, screen, 100, false);
  cover.advanceAnimation(350, screen, false);
  expect(cover.extent(screen)).toBeCloseTo(880);

  expect(cover.requestReset(screen, 400, false)).toBe(true);
  expect(cover.moveByArrow('down', 100, screen, 410, false).moved).toBe(false);
  expect(cover.moveByWheel(0, 50, screen).targetExtent).toBeNull();
  expect(drag(cover, [0, 300]).moved).toBe(false);
  expect(cover.beginDirectPointerGesture({ x: 5, y: 5 }, screen).accepted).toBe(false);
  // The ignored drag has still marked a gesture as active. Unless it ends here, reaching full
  // cover would keep the axis locked, and the cursor would not return to 'move'.
  cover.endPointerGesture(screen, false);
  cover.advanceAnimation(650, screen, false);
  expect([cover.isReset, cover.isAnimating, cover.cursor]).toEqual([true, false, 'move']);
});

test('in direct mode, the edge moves to the pointer, on a closed cover only after a drag of 8 pixels', () => {
  const cover = new RevealerInteraction();
  const at = { x: 600, y: 400 };
  expect(cover.beginDirectPointerGesture(at, screen)).toMatchObject({ accepted: true, targetExtent: null });
  // 7 pixels are too few; the next 3 make 10 and fix the direction. The target is then 1080 - 410
  // = 670.
  expect(cover.movePointerTo({ x: 600, y: 407 }, 0, 7, screen).targetExtent).toBeNull();
  expect(cover.movePointerTo({ x: 600, y: 410 }, 0, 3, screen).targetExtent).toBe(670);
  // Stands in for the caller, which has to carry out the returned target itself.
  cover.setExtent(670, screen);
  cover.movePointerTo({ x: 900, y: 500 }, 300, 90, screen);
  expect(cover.edgePosition(screen)).toBeCloseTo(500);
  cover.endPointerGesture(screen);

  // The cover is still partly open, so its axis stayed locked and the target 1080 - 400 comes
  // without any movement.
  expect(cover.beginDirectPointerGesture(at, screen).targetExtent).toBe(680);
  expect(cover.beginDirectPointerGesture({ x: -1, y: 400 }, screen).accepted).toBe(false);
});

test('a state from a larger surface covers the same share, and an invalid state is ignored', () => {
  const cover = new RevealerInteraction();
  const state = { direction: 'left-to-right', extent: 960, canvasWidth: 1920, canvasHeight: 1080 } as const;
  expect(cover.resolveRemoteState({ ...state, canvasHeight: 0 })).toBeNull();
  expect(cover.resolveRemoteState({ ...state, direction: 'inwards' as never })).toBeNull();
  expect(cover.direction).toBe('bottom-to-top');
  expect(cover.resolveRemoteState(state)).toEqual({ directionChanged: true, coverage: 0.5 });
  // resolveRemoteState applies only the direction; the share 960 / 1920 = 0.5 has to be set
  // separately. On a width of 320 it becomes 160.
  cover.setCoverage(0.5);
  expect(cover.buildRemoteState({ width: 320, height: 180 })).toEqual({
    direction: 'left-to-right',
    extent: 160,
    canvasWidth: 320,
    canvasHeight: 180,
  });
});
