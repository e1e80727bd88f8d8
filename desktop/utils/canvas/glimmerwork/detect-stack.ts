/**
 * Judges from a page's text alone what it is made with: one stack, by the first sign that fits,
 * and the releases of three.js it names.
 */
type Detection = { stack: string; libs: string[] };

/** What a piece is made of. The first that fits counts. */
const SIGNS: readonly [stack: string, sign: RegExp][] = [
  ['three.js', /type="importmap"|\bfrom\s+(?:'three'|"three")|\bTHREE\./],
  ['webgl', /getContext\(\s*(['"])webgl2?\1|#version 300 es|gl_FragColor|fragmentShader/i],
  ['canvas-2d', /getContext\(\s*(['"])2d\1|createElement\(\s*(['"])canvas\2|<canvas/i],
  ['svg', /<svg/i],
];

export function detectStack(html: string): Detection {
  const pinned = new Set(Array.from(html.matchAll(/three@\d+\.\d+\.\d+/g), ([lib]) => lib));
  const [, release] = /three\.js\/r(\d+)/.exec(html) ?? [];
  if (pinned.size === 0 && release) pinned.add(`three@r${release}`);
  return { stack: SIGNS.find(([, sign]) => sign.test(html))?.[0] ?? 'dom-css', libs: [...pinned] };
}
