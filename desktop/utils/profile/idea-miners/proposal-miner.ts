/*
 * Asks a language model for project ideas that suit the user, judged from identity material, and
 * keeps the answers as proposals until the user decides on them. A scan reads the material from
 * the profile's folder, chooses between Lumora's model and the processing model, sends one request
 * and hands the parsed elements to the proposal lists. The same lists supply the dismissed
 * summaries for the next scan, so a refusal feeds back into the prompt. An accepted proposal goes
 * by a separate call into the idea store.
 */
import { join } from 'node:path';
import type { MinerMode, ProposalMinerProposal, ProposalMinerScan } from '#shared/plans/idea-miners.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { RouteContext } from '../../../server/route-context.js';
import { loadKeystones } from '../../knowledge/keystones/important-keystones.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { fieldText } from '../../models/model-output/field-text.js';
import { resolveFor, withUsableKey } from '../../models/model-policy/resolve-model.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { askForIdeas } from './ask-for-ideas.js';
import { describeIdentity, readRecentSelfNotes, readUserProfile } from './identity-material.js';
import { createProposalLists, type ScanReport } from './proposal-lists.js';

/**
 * Handed on whole to the keystone loader and, joined with the stop signal, to the model request,
 * so names that are not read directly here still have to stay.
 */
export type ProposalMinerServices = Pick<
  RouteContext,
  | 'settingsManager'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'ideaStore'
  | 'writeText'
  | 'recordChange'
  | 'clock'
>;

/**
 * Lies within the 5 to 8 of the system prompt. It only goes into the request's wording; a longer
 * answer is not cut to it here.
 */
const TARGET_PROPOSALS = 7;
/**
 * The same 400 that the system prompt asks for, enforced again on the answer because a model may
 * not keep to it.
 */
const MAX_REASONING_LENGTH = 400;

const SYSTEM_PROMPT = `You are a creative collaborator. You look at this user's identity, their recent thinking and the things they have already considered, and propose project ideas that they might enjoy or benefit from: grounded in who they are, not generic suggestions.

CRITICAL CONSTRAINTS:
1. DON'T DUPLICATE. The ideas already considered are theme signals: learn from them, and never propose them outright. Nothing under "PREVIOUSLY DISMISSED" may be proposed: the user actively said no.
2. No generic productivity templates (a CRM, a task manager, a journaling app), unless a specific signal in the user's data points there. The default suggestion is the failure mode to avoid.
3. Each proposal must include reasoning: why you think it fits this person, citing specific keystones, themes or patterns. This is your accountability, and lets the user catch errors in your reading of them.
4. Range from concrete (a specific feature, app or tool) to exploratory (a direction worth poking at). All must be startable, not vague aspirations.
5. Be conservative on volume: 5 to 8 strong, distinct proposals, not 20 middling ones. When you cannot find 5 good ones, return fewer, or none.

OUTPUT a JSON array of objects, each with:
- "summary": the proposal, phrased the way the user might phrase it, at most 200 characters
- "reasoning": why this fits this person, citing specific signals, at most 400 characters
- "theme": one of "project | feature | app | tool | exploration"
- "confidence": a number from 0.0 to 1.0

Return only the JSON array, with no code fence and no explanation.`;

/** Proposes new ideas that fit who the user is. */
export function createProposalMiner(services: ProposalMinerServices) {
  const { settingsManager, ideaStore, recordChange, clock } = services;
  const lists = createProposalLists<ProposalMinerProposal>(
    {
      pending: 'proposal-miner-proposals.json',
      dismissed: 'proposal-miner-dismissed.json',
      defaults: { reasoning: '', generatedBy: 'processing', modelId: '' },
    },
    clock,
  );

  /** The identity material comes from the profile's folder, the keystones from the active profile. */
  async function scan(profileRoot: string, report: ScanReport): Promise<ProposalMinerScan> {
    report.showProgress('Gathering identity context…');
    // A brief that cannot be read becomes an empty text, so the scan goes on. It then counts as
    // missing, and the choice of model below falls to processing.
    const brief = await createIdentityFiles({ memoryPath: join(profileRoot, 'memories') })
      .readBrief()
      .catch(() => '');
    // The ideas and the dismissed summaries are what the prompt's rule against duplicates refers
    // to; without them the model could not know what to avoid.
    const material = describeIdentity({
      brief: brief.trim(),
      profile: await readUserProfile(profileRoot),
      keystones: await loadKeystones(services),
      selfNotes: await readRecentSelfNotes(profileRoot),
      ideas: ideaStore.readIdeas(profileRoot),
      dismissedProposals: lists.readDismissed(profileRoot).map(({ summary }) => summary),
    });
    // Trimmed first, so a brief of nothing but blanks does not count as one.
    const { mode, model } = chooseModel(brief.trim() !== '');
    report.showProgress(
      `Generating proposals via ${mode === 'lumora' ? 'Lumora' : 'processing model'} (${model})…`,
    );
    // The `modelId` stored with the proposals is the one this call reports, not the `model` asked
    // for. Empty material is filtered out, which leaves just the line "Propose up to 7 novel
    // ideas."
    const { elements, model: modelId } = await askForIdeas(withStop(services, report.signal), {
      system: SYSTEM_PROMPT,
      prompt: [material, `Propose up to ${TARGET_PROPOSALS} novel ideas.`].filter(Boolean).join('\n\n'),
      cloudModel: model,
      functionKey: 'proposalMiner',
      feature: 'proposal-mining',
      route: '/api/proposal-miner',
    });
    // Only now, as the user may have decided on ideas meanwhile.
    const known = ideaStore.readIdeas(profileRoot).map(({ summary }) => summary);
    // The callback supplies the three fields this miner adds to a proposal, the same three that
    // have defaults in the lists above. `mode` is the choice made before the request, so later
    // changes to the settings do not alter it.
    const counts = await lists.addProposals(profileRoot, elements, known, ({ reasoning }) => ({
      reasoning: cutText(fieldText(reasoning), MAX_REASONING_LENGTH),
      generatedBy: mode,
      modelId,
    }));
    const { proposalsAdded } = counts;
    // Reached only when the request and the storing have succeeded; a failure in either leaves
    // through the thrown error, with no results noted and no change recorded.
    report.noteResults(proposalsAdded);
    recordChange(
      'ideas',
      `Proposal miner: ${proposalsAdded} new proposal(s) via ${mode === 'lumora' ? 'Lumora' : 'processing'}`,
    );
    return {
      success: true,
      ...counts,
      mode,
      modelId,
      message:
        proposalsAdded > 0
          ? `Generated ${countOf(proposalsAdded, 'new idea')} from your identity context. Review them in the Ideas view.`
          : 'No new high-quality proposals this round. Try again later, or build out more keystones / self-notes for richer context.',
    };
  }

  /** Lumora's own model, unless this work is to stay on the user's machine. */
  function chooseModel(hasBrief: boolean): { mode: MinerMode; model: string } {
    // Read anew for each scan, so a changed setting holds from the next one on.
    const settings = settingsManager.getSettings();
    const { preferredModel, proposalMinerUseLumora } = settings;
    const assigned = withUsableKey(resolveFor('proposalMiner', settings), settings);
    // An unset `proposalMinerUseLumora` counts as on; only an explicit false turns it off. The
    // assigned model matters too: with a cloud model preferred but a local one assigned to this
    // work, the result is 'processing' with the local model, so the identity material is not sent
    // to the cloud model.
    const isLumoras =
      proposalMinerUseLumora !== false &&
      hasBrief &&
      preferredModel &&
      !isLocalModelId(preferredModel) &&
      !isLocalModelId(assigned);
    return isLumoras
      ? { mode: 'lumora', model: withUsableKey(preferredModel, settings) }
      : { mode: 'processing', model: assigned };
  }

  // Turns a proposal into an idea but leaves the proposal lists as they are. The store cleans the
  // texts again and refuses an empty summary.
  function addIdea(
    profileRoot: string,
    { summary, reasoning, theme }: ProposalMinerProposal,
  ): Promise<unknown> {
    // The source has to be named, since the store would otherwise file the idea as 'manual'.
    // Reasoning that is empty is stored as null.
    return ideaStore.addIdea(profileRoot, {
      summary,
      reasoning: reasoning || null,
      theme,
      source: 'proposed',
    });
  }

  // The lists go out along with the scan because a dismissal has to land in the very lists from
  // which the next scan reads.
  return { lists, scan, addIdea };
}
