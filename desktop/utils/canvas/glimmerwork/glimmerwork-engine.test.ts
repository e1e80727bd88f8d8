/*
 * Checks the path of a piece from the drawn hand through commission, reply and local libraries to
 * the stored piece and its history. One temporary folder, made before the tests are declared and
 * removed after the last, holds the library files and the stored pieces. The storing tests use
 * separate libraries, `slugs` and `history`, so neither counts the other's pieces. Expected values
 * hang on the real deck and its settings, so a change there can fail tests here.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { DECK, SCENE_CARDS } from '../../../config/glimmerwork-deck.js';
import { buildPrompt } from './commission-prompt.js';
import { detectStack } from './detect-stack.js';
import { drawHand, makeRng } from './hands.js';
import { rewriteLibUrlsForLocal } from './local-libraries.js';
import { readPiece, savePiece, slugify } from './piece-library.js';
import { buildManifest } from './piece-manifest.js';
import { parseResponse, validatePiece } from './read-reply.js';
import { readRecentHistory } from './recent-history.js';

const folder = await mkdtemp(join(tmpdir(), 'glimmerwork-'));
afterAll(() => rm(folder, { recursive: true }));

const FENCE = '```';
const WISHES = {
  ...{ category: 'calm', custom: false, guidance: '', mode: 'open' as const, seeds: [] as string[] },
  ...{ numericSeed: 0, modelLabel: 'GPT-5', compact: false },
  history: { labels: [], overworked: null, untraveled: [] },
};

// Seed 0 starts as 1, so the first two rows agree; seeds are cut to 32 bits, so 2 ** 32 + 42 draws
// as 42.
test.each([
  [0, [0.6270739405881613, 0.002735721180215478, 0.5274470399599522]],
  [1, [0.6270739405881613, 0.002735721180215478, 0.5274470399599522]],
  [42, [0.6011037519201636, 0.44829055899754167, 0.8524657934904099]],
  [2 ** 32 + 42, [0.6011037519201636, 0.44829055899754167, 0.8524657934904099]],
])('stored seed %i tells the same chances for ever', (seed, expected) => {
  const rng = makeRng(seed);
  expect([rng(), rng(), rng()]).toEqual(expected);
});

test('every card of a scene is in the deck, and worlds draw no other', () => {
  for (const kind of ['techniques', 'stacks'] as const) {
    const names = DECK[kind].map(({ name }) => name);
    // `drawCraftName` filters the deck by these names, so one missing there would vanish from
    // scenes without an error.
    expect(names).toEqual(expect.arrayContaining([...SCENE_CARDS[kind]]));
  }
  const cards = [...DECK.techniques, ...DECK.stacks, ...DECK.palettes].map(({ name }) => name);
  const texts = [DECK.subjects, DECK.moods, DECK.motion, DECK.interaction].flat();
  // Seeds are stored as bare text and cards are found by name alone, so a name used twice could
  // lead to the wrong card.
  expect(new Set([...cards, ...texts]).size).toBe(cards.length + texts.length);

  // Objects inherit `__proto__`: looked up plainly, it would give a value that cannot be spread
  // into the list of subjects. Fixed seeds make the 300 hands the same on each run.
  const hands = Array.from({ length: 300 }, (_, seed) => drawHand('__proto__', makeRng(seed), 'world'));
  const sceneCards = [...SCENE_CARDS.techniques, ...SCENE_CARDS.stacks].sort();
  expect([...new Set(hands.map(({ technique }) => technique))].sort()).toEqual(sceneCards);
  expect(hands.filter(({ interaction }) => interaction)).toEqual([]);
});

test('the commission tells of each card what the studio knows', () => {
  const { user } = buildPrompt({ ...WISHES, guidance: ' rain ', seeds: ['Silk', 'Carnival', 'a heron'] });
  expect(user).toMatch(/^ {2}craft card: Silk — long translucent.*\n {4}studio notes: Draw strips/m);
  expect(user).toMatch(
    /^ {2}palette: Carnival — #1b1035 .* #fdfbea\n {4}\(a dark ground.*\)\n {2}· a heron$/m,
  );
  expect(user).toContain('please weave it in:\n"rain"\n');
  expect(user).toContain('mulberry32(0)');
  const short = buildPrompt({ ...WISHES, category: 'constructor', compact: true }).user;
  expect(short).toContain("Today's commission: Constructor.");
  expect(short).not.toMatch(/importmap|import map|mulberry32|hand drawn|recent pieces/);
});

// The last tagged block wins, then the last block with a sign of HTML, then a span of the open
// text. Without `</html>`, the fourth row falls through to the span of its `<svg>`.
test.each([
  ['the last of two', `${FENCE}html\n<p>1\n${FENCE}\n${FENCE}HTML x\n<p>2\n${FENCE}`, '<p>2'],
  ['a block of another name', `${FENCE}\n<svg >\n${FENCE}\n${FENCE}js\nlet a\n${FENCE}`, '<svg >'],
  [
    'a page in the open',
    'Here:<!DOCTYPE html><html>a</html>b</html> Enjoy!',
    '<!DOCTYPE html><html>a</html>b</html>',
  ],
  ['an end that is missing', `${FENCE}html\n<html><svg>a</svg>`, '<svg>a</svg>'],
  ['no piece', 'I would rather not.', ''],
])('in a reply with %s, the piece is found', (_, raw, html) => {
  // The damaged JSON before each reply may cost only the title, which `toEqual` lets be undefined.
  expect(parseResponse(`${FENCE}json\n{ "title": \n${FENCE}\n${raw}`)).toEqual({ html, statement: '' });
});

// Both limits are inclusive: 1024 and 1048576 characters pass, while one less or one more is
// reported.
test.each([
  ['<svg>'.padEnd(1023), ['the HTML is unusually small (under 1 KB)']],
  ['<svg>'.padEnd(1024), []],
  ['<svg>'.padEnd(1048576), []],
  ['<svg>'.padEnd(1048577), ['the HTML exceeds 1 MB']],
  [
    '<html>'.padEnd(1024),
    [
      'no <script>, <canvas>, <svg>, or <style> — it may be static or empty',
      'missing closing </html> — the reply may have been cut short',
    ],
  ],
])('%.6s… is judged: %j', (html, reasons) => {
  expect(validatePiece(html)).toEqual({ needsAttention: reasons.length > 0, reasons });
});

// Order decides: a page with `<canvas>` that asks for `webgl2` counts as webgl. A mere script path
// gives a release but no stack.
test.each([
  [`import * as T from "three"; // three@0.170.0 three@0.170.0`, 'three.js', ['three@0.170.0']],
  ['<script src="/three.js/r128/three.min.js"></script>', 'dom-css', ['three@r128']],
  ["<canvas></canvas> c.getContext( 'webgl2')", 'webgl', []],
  ["c.getContext('2d') <svg>", 'canvas-2d', []],
  ['<svg>', 'svg', []],
])('%s is made with %s', (html, stack, libs) => {
  expect(detectStack(html)).toEqual({ stack, libs });
});

const JSDELIVR = 'https://cdn.jsdelivr.net/npm';
const ADDON = 'examples/jsm/controls/OrbitControls.js';
await mkdir(join(folder, 'three@0.170.0/examples/jsm/controls'), { recursive: true });
await writeFile(join(folder, 'three@0.170.0', ADDON), '');
// This file exists, so the address with `..` below is refused for its dots and not for want of a
// file.
await writeFile(join(folder, 'three@0.170.0/secret.js'), '');

// A null row keeps its address. Releases count from 150 on, written `0.150.0` or `r150`; a bare
// `150` and `1.150.0` do not fit that form. `Gone.js` has no local copy, while the builds are
// rewritten without looking for one.
test.each([
  [`${JSDELIVR}/three@0.150.0/build/three.module.min.js`, '/gw-lib/three@0.170.0/build/three.module.js'],
  ['https://esm.sh/three@r150', '/gw-lib/three@0.170.0/build/three.module.js'],
  ['https://esm.sh/three@0.170.0/addons/a.js', null],
  [`http://unpkg.com/three@0.165.0/${ADDON}`, `/gw-lib/three@0.170.0/${ADDON}`],
  [`${JSDELIVR}/three@0.165.0/examples/jsm/`, '/gw-lib/three@0.170.0/examples/jsm/'],
  [`${JSDELIVR}/three@0.165.0/examples/jsm/controls/Gone.js`, null],
  [`${JSDELIVR}/three@0.165.0/examples/jsm/../../secret.js`, null],
  [`${JSDELIVR}/three@0.155.0/build/three.min.js`, '/gw-lib/three-umd@0.159.0/three.min.js'],
  ['https://cdnjs.cloudflare.com/ajax/libs/three.js/r150/three.js', '/gw-lib/three-umd@0.159.0/three.min.js'],
  ['https://cdnjs.cloudflare.com/ajax/libs/three.js/150/three.js', null],
  [`${JSDELIVR}/three@0.149.1/build/three.module.js`, null],
  [`${JSDELIVR}/three@1.150.0/build/three.module.js`, null],
])('%s is loaded from %s', (from, to) => {
  expect(rewriteLibUrlsForLocal(`"${from}"`, { gwLibRoot: folder })).toEqual(
    to ? { html: `"${to}"`, rewrites: [{ from, to }] } : { html: `"${from}"`, rewrites: [] },
  );
});

const store = (library: string, title: string, html: string, slug = slugify(title, html)) => {
  const model = { id: 'gpt-5', label: 'GPT-5', provider: 'openai' as const };
  const parsed = { html, title, statement: '' };
  const origin = { projectId: null, place: null, generatorVersion: 'dev' };
  const parts = { slug, parsed, wishes: WISHES, model, needsAttention: false, ...origin };
  return savePiece(join(folder, library), html, buildManifest(parts));
};

test('a piece never takes the place of another, nor breaks out of its credit', async () => {
  const title = 'End --> <script>alert(1)</script>';
  // The first and third page are equal and share a slug; the second finds it taken and gets four
  // more digits of its own hash.
  const pages = ['<svg>a</svg>', '<svg>b</svg>', '<svg>a</svg>'];
  // Started together, the saves still pass one by one through the library's queue; otherwise two
  // could find the same slug free.
  const saved = await Promise.all(pages.map((page) => store('slugs', title, page, 'end-0000')));
  const slugs = saved.map(({ slug }) => slug);
  expect(slugs).toEqual(['end-0000', expect.stringMatching(/^end-0000[0-9a-f]{4}$/), 'end-0000']);
  const piece = await readPiece(join(folder, 'slugs'), slugs[1]!);
  expect(piece).toMatchObject({ manifest: { slug: slugs[1], title } });
  expect(piece?.html).toMatch(/^<!-- (?:(?!-->).)* -->\n<svg>b<\/svg>$/);
});

test('after many pieces of one kind, the deck offers what none of them tried', async () => {
  const library = join(folder, 'history');
  for (let count = 1; count <= 5; count++) await store('history', `Piece ${count}`, `<svg>${count}</svg>`);
  // Five alike are no habit yet, as that takes at least six pieces.
  expect(await readRecentHistory(library, 'calm')).toMatchObject({ overworked: null, untraveled: [] });
  // As pieces were stored before they told what they were made with.
  const old = { category: 'calm', title: 'Old', prompt: { seeds: ['koi'], craft: DECK.techniques[1]!.name } };
  // The old piece makes six, five of them svg, and so completes the habit. Without `created` it
  // sorts last, and without `detected` its first seed stands in the label. The damaged one is not
  // counted.
  for (const [slug, text] of Object.entries({ old: JSON.stringify(old), damaged: '{' })) {
    await mkdir(join(library, 'pieces', slug));
    await writeFile(join(library, 'pieces', slug, 'manifest.json'), text);
  }
  const { labels, overworked, untraveled } = await readRecentHistory(library, 'calm');
  expect(labels).toHaveLength(6);
  expect(labels.at(-1)).toBe('"Old" (koi)');
  expect(overworked).toBe('svg');
  // Place 1 is passed over because the old piece used that card.
  expect(untraveled).toEqual([0, 2, 3].map((place) => DECK.techniques[place]!.name));
  expect((await readRecentHistory(library, 'fun')).labels).toEqual([]);
});
