import type { CostBreakdown } from '#shared/graph/roundtable-run.js';
import { type JsonRecord, ownValue, textOf } from '#shared/values/unknown-values.js';
import { CLOUD_PARTICIPANTS } from './participants.js';

// Rough figures, the same for every model and length: they only tell a cheap roundtable from a dear one.
const CALL = 0.002;
const SYNTHESIS = 0.0024;
const SYNTHESIS_ALONE = 0.001;
const DEPTH_FACTORS: Record<string, number> = { deep: 1.8, iterative: 2.5 };
const BASIC_FACTOR = 1.2;

/** Of a run that has ended. */
export function costOfRun(resultCount: number): CostBreakdown {
  return sumUp(CALL, CALL * resultCount, SYNTHESIS);
}

/** Of a new synthesis over answers that are there. */
export function costOfSynthesis(): CostBreakdown {
  return sumUp(0, 0, SYNTHESIS_ALONE);
}

/** Of a run to come. A model on this computer costs nothing. */
export function estimateCosts(config: JsonRecord): CostBreakdown {
  const models = CLOUD_PARTICIPANTS.filter(({ key }) => config[key]).length;
  const factor = ownValue(DEPTH_FACTORS, textOf(config.synthesisDepth)) ?? BASIC_FACTOR;
  return sumUp(CALL, CALL * models, CALL * factor);
}

function sumUp(baseOrchestrator: number, roundtableModels: number, synthesisPass: number): CostBreakdown {
  const total = baseOrchestrator + roundtableModels + synthesisPass;
  return { baseOrchestrator, roundtableModels, synthesisPass, total };
}
