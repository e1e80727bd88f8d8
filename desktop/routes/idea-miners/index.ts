import { createIdeaMiner, type IdeaMinerServices } from '../../utils/profile/idea-miners/idea-miner.js';
import { createMinerRoutes, type MinerRoutesContext } from './miner-routes.js';

/** Looks back: for what the user once wanted to do. */
export function createIdeaMinerRoutes(context: MinerRoutesContext & IdeaMinerServices) {
  return createMinerRoutes(context, createIdeaMiner(context), {
    name: 'idea-miner',
    busy: 'An idea miner scan is already running.',
    idea: 'mined idea',
  });
}
