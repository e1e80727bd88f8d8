import { shortenText } from '#shared/texts/cut-text.js';

/** What the programs that servers are made of write when they end, in a sentence of ours. */
const REASONS: [pattern: RegExp, explain: (subject: string) => string][] = [
  [/(The program ".*" was not found on this computer\.)/, (sentence) => sentence],
  [
    /(?:ENOTFOUND|EAI_AGAIN) ([\w-]+(?:\.[\w-]+)+)/,
    (host) => `${host} cannot be found. Is the address right, and this computer online?`,
  ],
  [/ECONNREFUSED ([\w.:[\]-]+)/, (address) => `Nothing answers at ${address}.`],
  [/'([^']+)' is not in this registry/, (name) => `There is no package “${name.replace(/@\*$/, '')}”.`],
  [/Cannot find (?:module|package) '([^']+)'/, (name) => `It needs “${name}”, which is not there.`],
];

const PLACE_IN_CODE = /^\s*(?:at |\^|[}\]{[]|node:|Node\.js v|file:)/;
const MAX_LETTERS = 160;

/** Why a server has ended, in one sentence; its own words when they are unknown here. */
export function explainEnd(lastWords: string): string {
  for (const [pattern, explain] of REASONS) {
    const subject = pattern.exec(lastWords)?.[1];
    if (subject) return explain(subject);
  }
  const lines = lastWords.split('\n').filter((line) => line.trim() && !PLACE_IN_CODE.test(line));
  const line = lines.findLast((each) => /error/i.test(each)) ?? lines.at(-1) ?? '';
  return shortenText(line.trim(), MAX_LETTERS);
}
