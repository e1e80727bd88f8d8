/*
 * Turns keystones and statements into prompts for the contradiction sweep, and the model's answer
 * back into findings. A caller prepares the inputs, either one set cut to size or several batches,
 * builds a prompt from each, and gives the answer to the parser together with the same keystones.
 * A keystone is known to the model by its place in that array alone, so the array must not be
 * sorted or filtered between the two steps.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { parseModelList } from '../../../models/model-output/parse-model-list.js';
import {
  clip,
  clipField,
  listActiveKeystones,
  listStatements,
  readDate,
  type Statement,
  writeStatements,
} from './truth-inputs.js';

export type SweepInputs = { activeKeystones: Keystone[]; userStatements: Statement[] };

/** A keystone that the user's own recent words contradict. */
export type SweepFinding = {
  keystone: Keystone;
  revisedClaim: string;
  evidence: { quote: string; date: string | null; reason?: string };
};

export const MAX_SWEEP_FINDINGS = 5;
export const MAX_SWEEP_STATEMENTS = 120;
const MAX_SWEEP_KEYSTONES = 80;

/**
 * The keys named here are the ones that `readFinding` takes from each element. Renaming one in
 * only one of the two places would make findings drop out or lose their date or reason.
 */
const SYSTEM_TEXT = `You audit a person's curated keystone claims against what the person said recently. You look for direct contradictions only: places where the person's own recent words show that a claim is no longer true.

Be conservative:
- Flag only clear, direct contradictions by the person's own statements.
- Never flag nuance, elaboration, additions, mood, one-off hypotheticals or anything uncertain.
- When in doubt, leave the claim out. An empty result is a good result.

Answer with a JSON array alone, without any prose, and with an empty array when nothing qualifies. Each element is an object with these keys:
- "keystone": the number of the keystone in the list
- "revised_claim": the corrected claim in one or two sentences, in the style of the claim that it corrects
- "evidence_quote": the person's own contradicting words, verbatim
- "evidence_date": the date of that statement, YYYY-MM-DD
- "reason": one sentence`;

/** What one call can bear: the first keystones, which are the newest, and the newest statements. */
export function prepareSweepInputs(keystones: unknown, statements: unknown): SweepInputs {
  return {
    activeKeystones: listActiveKeystones(keystones).slice(0, MAX_SWEEP_KEYSTONES),
    userStatements: listStatements(statements).slice(0, MAX_SWEEP_STATEMENTS),
  };
}

/** Everything in as many calls as it takes: otherwise the oldest keystones, which fail first, are never checked. */
export function prepareSweepBatches(keystones: unknown, statements: unknown): SweepInputs[] {
  // Each batch of keystones meets each batch of statements, as a contradiction may lie in any
  // pairing. 100 keystones and 250 statements make 2 × 3 = 6 calls; if either list is empty, there
  // are none.
  const statementBatches = inBatches(listStatements(statements), MAX_SWEEP_STATEMENTS);
  return inBatches(listActiveKeystones(keystones), MAX_SWEEP_KEYSTONES).flatMap((activeKeystones) =>
    statementBatches.map((userStatements) => ({ activeKeystones, userStatements })),
  );
}

export function buildSweepPrompt(activeKeystones: readonly Keystone[], userStatements: readonly Statement[]) {
  // Numbers start at 1 for the model; `readFinding` takes the 1 off again.
  const claims = activeKeystones.map(
    ({ category, content }, place) => `${place + 1}. [${category || 'general'}] ${clip(content, 220)}`,
  );
  const user = `KEYSTONES (numbered):
${claims.join('\n')}

RECENT STATEMENTS BY THE PERSON:
${writeStatements(userStatements)}`;
  return { system: SYSTEM_TEXT, user };
}

/** `dropped` counts what could not be used, `parseFailed` tells of an answer that holds no list. */
export function parseSweepFindings(answer: unknown, activeKeystones: readonly Keystone[]) {
  const text = textOf(answer).trim();
  const elements = parseModelList(text);
  // An empty text is not reported as a failed parse, while a text without a list is. An empty list
  // is a valid answer and passes through the loop below with nothing dropped.
  if (!elements) return { findings: [], dropped: 0, parseFailed: text !== '' };

  const findings = new Map<Keystone, SweepFinding>();
  for (const element of elements) {
    const finding = readFinding(element, activeKeystones);
    // The first finding about a keystone wins. Skipped elements still count as dropped: seven
    // usable elements about six keystones give five findings and `dropped` 2.
    if (!finding || findings.has(finding.keystone) || findings.size === MAX_SWEEP_FINDINGS) continue;
    findings.set(finding.keystone, finding);
  }
  return { findings: [...findings.values()], dropped: elements.length - findings.size, parseFailed: false };
}

function readFinding(element: unknown, activeKeystones: readonly Keystone[]): SweepFinding | undefined {
  if (!isRecord(element)) return undefined;
  const { keystone: number, revised_claim, evidence_quote, evidence_date, reason } = element;
  // Takes 3 as well as "3". The pattern keeps out values that `Number` would bend into a place,
  // such as true, which becomes 1. A 0 leads to index -1 and a number past the end to no entry, so
  // both yield no keystone.
  const keystone = /^\s*\d+\s*$/.test(String(number)) ? activeKeystones[Number(number) - 1] : undefined;
  const revisedClaim = clipField(revised_claim, 400);
  const quote = clipField(evidence_quote, 300);
  // The quote is required because the memories behind a finding are looked up by it. A missing
  // date or reason does not discard the finding.
  if (!keystone?.id || !revisedClaim || !quote) return undefined;
  const evidence = { quote, date: readDate(evidence_date), reason: clipField(reason, 200) };
  return { keystone, revisedClaim, evidence };
}

function inBatches<Item>(items: Item[], size: number): Item[][] {
  const batches: Item[][] = [];
  for (let start = 0; start < items.length; start += size) batches.push(items.slice(start, start + size));
  return batches;
}
