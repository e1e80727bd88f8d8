import {
  createProposalMiner,
  type ProposalMinerServices,
} from '../utils/profile/idea-miners/proposal-miner.js';
import { createMinerRoutes, type MinerRoutesContext } from './idea-miners/miner-routes.js';

/** Looks forward: for new ideas that fit who the user is. */
export function createProposalMinerRoutes(context: MinerRoutesContext & ProposalMinerServices) {
  return createMinerRoutes(context, createProposalMiner(context), {
    name: 'proposal-miner',
    busy: 'A proposal scan is already running.',
    idea: 'proposed idea',
  });
}
