import { shortenText } from '#shared/texts/cut-text.js';

/** What the programs that servers are made of write when they end, in a sentence of ours. */
const REASONS: [pattern: RegExp, explain: (subject: string) => string][] = [
  [/(The program ".*" was not found on this computer\.)/, (sentence) => sentence],
  [
    /(?:ENOTFOUND|EAI_AGAIN) ([\w-]+(?:\.[\w-]+)+)/,
    (host) => `${host} cannot be found. Is the address right, and this computer online?`,
  ],
  [/ECONNREFUSED ([\w.:[\]-]+)/, (address) => `Nothing answers at ${address}.`],
  [
    /Fatal error: .*?(?:status code \(|\bstatus: )40[13]\b()/s,
    () => 'The server does not let you in. Is its key right?',
  ],
  [
    /Fatal error: .*?(?:status code \(|\bstatus: )(\d{3})/s,
    (status) => `The address answers with error ${status}. Is it right, and the server up?`,
  ],
  [/'([^']+)' is not in this registry/, (name) => `There is no package “${name.replace(/@\*$/, '')}”.`],
  [/Cannot find (?:module|package) '([^']+)'/, (name) => `It needs “${name}”, which is not there.`],
];

/** Also the fields of an error, one a line. */
const PLACE_IN_CODE = /^\s*(?:at |\^|[}\]{[]|node:|Node\.js v|file:)|^\s+\w+: /;
const MAX_LETTERS = 160;

/** Why a server has ended, in one sentence; its own words when they are unknown here. */
export function explainEnd(lastWords: string): string {
  for (const [pattern, explain] of REASONS) {
    const subject = pattern.exec(lastWords)?.[1];
    if (subject !== undefined) return explain(subject);
  }
  const lines = lastWords.split('\n').filter((line) => line.trim() && !PLACE_IN_CODE.test(line));
  const line = lines.findLast((each) => /error/i.test(each)) ?? lines.at(-1) ?? '';
  return shortenText(line.trim(), MAX_LETTERS);
}
