import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { RUNTIME } from '../../../config/glimmerwork-deck.js';

type Rewrite = { from: string; to: string };

type Rule = {
  /** Its first group is the release; its second, if there is one, the path of an addon. */
  url: RegExp;
  target: string;
  /** Whether the application has a copy of every file that the address may mean. */
  needsFile?: true;
};

const { threeVersion, umdVersion, gwLibPrefix, minRewriteMinor } = RUNTIME;
const MODULE_BUILD = `three@${threeVersion}/build/three.module.js`;
const ADDONS = `three@${threeVersion}/examples/jsm/`;
const PLAIN_SCRIPT = `three-umd@${umdVersion}/three.min.js`;

const RELEASE = String.raw`(\d+\.\d+\.\d+|r\d+)`;
const PACKAGE = String.raw`https?://(?:cdn\.jsdelivr\.net/npm|unpkg\.com)/three@${RELEASE}`;

/** Applied in this order. */
const RULES: readonly Rule[] = [
  { url: pattern`${PACKAGE}/build/three\.module(?:\.min)?\.js`, target: MODULE_BUILD },
  { url: pattern`https?://esm\.sh/three@${RELEASE}(?![\w/@.-])`, target: MODULE_BUILD },
  { url: pattern`${PACKAGE}/examples/jsm/([\w/.+-]+\.js)`, target: ADDONS, needsFile: true },
  // All addons at once, as import maps name them.
  { url: pattern`${PACKAGE}/examples/jsm/(?![\w/.+-]+\.js)`, target: ADDONS, needsFile: true },
  { url: pattern`${PACKAGE}/build/three(?:\.min)?\.js(?!\w)`, target: PLAIN_SCRIPT },
  {
    url: pattern`https?://cdnjs\.cloudflare\.com/ajax/libs/three\.js/(r?\d+(?:\.\d+\.\d+)?)/three(?:\.min)?\.js`,
    target: PLAIN_SCRIPT,
  },
];

/**
 * Has a piece load three.js from the application, since the viewer lets it reach nobody else. Only for showing: the stored
 * piece keeps the public addresses, by which it runs anywhere.
 */
export function rewriteLibUrlsForLocal(
  html: string,
  { gwLibRoot }: { gwLibRoot: string },
): { html: string; rewrites: Rewrite[] } {
  const rewrites: Rewrite[] = [];
  let rewritten = html;
  for (const { url, target, needsFile } of RULES) {
    rewritten = rewritten.replace(url, (from: string, release: string, addon: unknown) => {
      const path = target + (typeof addon === 'string' ? addon : '');
      if (!isEligible(release) || path.split('/').includes('..')) return from;
      if (needsFile && !existsSync(join(gwLibRoot, path))) return from;
      const to = `${gwLibPrefix}/${path}`;
      rewrites.push({ from, to });
      return to;
    });
  }
  return { html: rewritten, rewrites };
}

function isEligible(release: string): boolean {
  const [, minor] = /^(?:0\.|r)(\d+)(?:\.\d+)?$/.exec(release) ?? [];
  return Number(minor) >= minRewriteMinor;
}

function pattern({ raw }: TemplateStringsArray, ...parts: string[]): RegExp {
  return new RegExp(String.raw({ raw }, ...parts), 'g');
}
