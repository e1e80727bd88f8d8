import { expect, test } from 'vitest';
import {
  chosenFrame,
  defaultFrame,
  fitFrame,
  type Handle,
  isMoved,
  moveFrame,
  resizeFrame,
} from './panel-frame.js';

const ROOM = { width: 1200, height: 800, top: 48 };
const FRAME = { x: 700, y: 100, w: 380, h: 560 };

test.each([
  [1200, 800, 48, { x: 788, y: 80, h: 700 }],
  [1200, 800, 100, { x: 788, y: 112, h: 668 }],
  [400, 600, 0, { x: 20, y: 80, h: 560 }],
])('in a window of %i by %i, below a bar of %i, it begins at %j', (width, height, top, expected) => {
  expect(defaultFrame({ width, height, top })).toEqual({ ...expected, w: 380 });
});

test.each([
  [{ w: 400 }, { x: 768, y: 80, w: 400, h: 700 }],
  [
    { w: 400, h: 450 },
    { x: 768, y: 80, w: 400, h: 450 },
  ],
  [
    { x: 5, y: 90 },
    { x: 5, y: 90, w: 380, h: 560 },
  ],
])('of its frame, the user has chosen %j', (wanted, expected) => {
  expect(chosenFrame(wanted, ROOM)).toEqual(expected);
});

test.each([
  ['by a hand that slips', moveFrame(defaultFrame(ROOM), 2, -1, ROOM), false],
  ['wider', resizeFrame(defaultFrame(ROOM), 'w', -100, 0, ROOM), false],
  ['to the middle', moveFrame(defaultFrame(ROOM), -200, 0, ROOM), true],
])('drawn %s, it has left its first place or not', (_, frame, expected) => {
  expect(isMoved(frame, ROOM)).toBe(expected);
});

test.each([
  ['the corner of the window', 900, 900, { x: 820, y: 240 }],
  ['the navigation bar', -900, -900, { x: 0, y: 48 }],
])('it can be dragged as far as %s', (_, dx, dy, expected) => {
  expect(moveFrame(FRAME, dx, dy, ROOM)).toEqual({ ...FRAME, ...expected });
});

test.each<[Handle, number, number, object]>([
  ['e', 999, 999, { w: 500 }],
  ['s', 999, 999, { h: 700 }],
  ['w', -999, 0, { x: 0, w: 1080 }],
  ['n', 0, -999, { y: 48, h: 612 }],
  ['nw', 999, 999, { x: 760, y: 300, w: 320, h: 360 }],
  ['se', -999, -999, { w: 320, h: 360 }],
])(
  'pulled at %s by %i and %i, the other sides stay and it keeps its least size',
  (handle, dx, dy, expected) => {
    expect(resizeFrame(FRAME, handle, dx, dy, ROOM)).toEqual({ ...FRAME, ...expected });
  },
);

test.each([
  [
    { width: 600, height: 500, top: 48 },
    { x: 220, y: 48, w: 380, h: 452 },
  ],
  [
    { width: 300, height: 300, top: 48 },
    { x: 0, y: 48, w: 320, h: 360 },
  ],
])('a window of %j leaves it %j', (room, expected) => {
  expect(fitFrame(FRAME, room)).toEqual(expected);
});
