/*
 * Turns a model's answer into items for each region, a center statement and a reflection, and
 * replaces the codes it cites with evidence from the material. A code points into the material's
 * lists by letter and place, so the material has to hold the same lists in the same order as when
 * the codes were given out. Texts are trimmed and lists capped on the way, as a model may exceed
 * what it was asked for.
 */
import { IKIGAI_CIRCLES, type IkigaiEvidence, type IkigaiRegion } from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import type { IkigaiMaterial } from './gather-material.js';
import { createItem, type ItemsByRegion, mapRegions } from './ikigai-regions.js';
import { labelOf } from './renew-receipts.js';

/** What a model has drawn. */
export type Synthesis = {
  items: ItemsByRegion;
  center: { statement: string; evidence: IkigaiEvidence[] };
  reflection: string;
};

const MAX_REFLECTION_LENGTH = 800;
const MAX_CODES = 8;
const CIRCLES: readonly IkigaiRegion[] = IKIGAI_CIRCLES;

/** Null for an answer in which there is no ikigai, such as a broken off one. */
export function readSynthesis(answer: string, material: IkigaiMaterial): Synthesis | null {
  // Some models write a draft first: the last block is what they mean.
  const lastBlock = [...answer.matchAll(/```json[^\S\n]*\n([\s\S]*?)```/gi)].at(-1)?.[1];
  // An answer without a fenced block goes to the parser whole.
  const drawn = parseModelJson(lastBlock ?? answer);
  if (!isRecord(drawn)) return null;
  const center = recordOf(drawn.center);
  // Regions among the circles keep up to 7 items, the others up to 4.
  const synthesis = {
    items: mapRegions((region) => readItems(drawn[region], material, CIRCLES.includes(region) ? 7 : 4)),
    center: {
      statement: cutText(textOf(center.statement).trim(), TEXT_LIMITS.ikigaiStatement),
      evidence: hydrateEvidence(center.evidence, material),
    },
    reflection: cutText(textOf(drawn.reflection).trim(), MAX_REFLECTION_LENGTH),
  };
  // Items alone decide: a statement or reflection without a single item still counts as empty.
  const isEmpty = Object.values(synthesis.items).every((items) => items.length === 0);
  return isEmpty ? null : synthesis;
}

function readItems(value: unknown, material: IkigaiMaterial, maxItems: number) {
  // Blank items go before the cut, so they take no places: of 9 records with 2 blank ones, a
  // circle keeps 7.
  return listOf(value)
    .filter(isRecord)
    .filter(({ text }) => textOf(text).trim())
    .slice(0, maxItems)
    .map(({ text, evidence }) =>
      createItem({
        text: textOf(text),
        evidence: hydrateEvidence(evidence, material),
        locked: false,
        source: 'ai',
      }),
    );
}

/** Turns codes such as K3 into what they stand for. A model cannot cite what it was not given. */
function hydrateEvidence(codes: unknown, material: IkigaiMaterial): IkigaiEvidence[] {
  // The cut comes before the lookup, so codes that lead nowhere use up places too.
  return listOf(codes)
    .slice(0, MAX_CODES)
    .flatMap((code) => {
      // Codes count from 1: "k3" gives the letter K and place 2. Anything that is no code gives
      // place NaN, where no list has an entry, and the undefined result is dropped.
      const [, letter = '', digits] = /^([KTN])(\d{1,3})$/i.exec(String(code).trim()) ?? [];
      return findEvidence(letter.toUpperCase(), Number(digits) - 1, material) ?? [];
    });
}

function findEvidence(
  letter: string,
  place: number,
  { keystones, timeline, notebook }: IkigaiMaterial,
): IkigaiEvidence | undefined {
  if (letter === 'N') {
    const page = notebook[place];
    return page && { kind: 'notebook', label: page.label, pageId: page.pageId };
  }
  if (letter === 'K') {
    const keystone = keystones[place];
    return keystone && { kind: 'keystone', label: labelOf(keystone.content), keystoneId: keystone.id };
  }
  const entry = timeline[place];
  return entry && { kind: 'timeline', label: labelOf(entry.content) };
}
