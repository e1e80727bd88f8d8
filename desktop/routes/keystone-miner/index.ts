/*
 * Joins the miner's routes with those of the interview and plans one check for a due scan 90
 * seconds after creation. The planned check and the miner's routes share one miner, and thereby
 * its state.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { createKeystoneMiner } from '../../utils/knowledge/keystone-miner/keystone-miner.js';
import { createInterviewRoutes } from './interview.js';
import { createMinerRoutes, type KeystoneMinerContext } from './miner.js';

/** The start of the application has enough to do. */
const FIRST_SCAN_DELAY_MS = 90_000;

export function createKeystoneMinerRoutes(context: KeystoneMinerContext) {
  const miner = createKeystoneMiner(context);
  (context.clock ?? systemClock).after(FIRST_SCAN_DELAY_MS, miner.startDueScan);
  return Router().use(createMinerRoutes(context, miner), createInterviewRoutes(context));
}
