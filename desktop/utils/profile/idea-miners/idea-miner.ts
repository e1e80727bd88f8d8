/*
 * Searches old conversations for ideas that the user once had and let drop, and keeps the finds as
 * proposals. A scan samples excerpts, has a model name the ideas in them, traces each idea back to
 * its excerpt by the words it quotes, and leaves out those whose source was deleted meanwhile. The
 * rest join the pending list, and then the excerpts are tagged. An accepted proposal becomes an
 * idea in the store, and a listener on deletions removes proposals that came from lost memories.
 */
import { dirname } from 'node:path';
import { leaveOutDeleted } from '#desktop/memory/leave-out-deleted.js';
import type { IdeaMinerProposal, IdeaMinerScan } from '#shared/plans/idea-miners.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { quotedWords } from '#shared/texts/quoted-words.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { fieldText } from '../../models/model-output/field-text.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { askForIdeas } from './ask-for-ideas.js';
import { createProposalLists, type ScanReport } from './proposal-lists.js';
import { type Excerpt, MINED_TAG, SEED_PHRASES, sampleConversations } from './sample-conversations.js';

export type IdeaMinerServices = Pick<
  RouteContext,
  'memoryManager' | 'ideaStore' | 'writeText' | 'recordChange' | 'debugLog' | 'clock'
>;

/**
 * Told to the model in the prompt; the pending list has a limit of its own in proposal-lists.
 */
const MAX_PROPOSALS = 30;
const MAX_CONTEXT_LENGTH = 200;
/** So much of a quotation tells from which excerpt it is. */
const EVIDENCE_LENGTH = 60;

const SYSTEM_PROMPT = `You are scanning a user's old conversations to surface LATENT IDEAS: things the user once imagined building, exploring or trying, which drifted away without becoming a concrete commitment. The user wants to revisit them later: "Did I ever build that thing? Do I still want to?"

LOOK FOR:
- aspirational, imagination-mode language: ${[...SEED_PHRASES, "I'd love to make"].map((phrase) => `"${phrase}"`).join(', ')}
- bigger-picture ideas: features, apps, projects, tools, explorations

SKIP, as these are not ideas:
- concrete development micro-tasks that belong to one specific piece of work
- work that is completed already, or reported as done
- theoretical or conceptual discussion without a sign of personal interest
- anything that would feel odd as a back-of-mind item to revisit weeks or months later

OUTPUT a JSON array of proposals, each with:
- "summary": the idea, phrased the way the user might phrase it, at most 200 characters. Write "A map app that remembers smells", not "The user discussed a map application".
- "context": a brief snippet of the originating message, word for word, at most 200 characters
- "theme": one of "project | feature | app | tool | exploration"
- "confidence": a number from 0.0 to 1.0

Return 0 to ${MAX_PROPOSALS} proposals, and an empty array when nothing qualifies. Be conservative: surface only what reads as recognisably idea-shaped, not every aspirational fragment. Return only the JSON array, with no code fence and no explanation.`;

/** Finds what the user once wanted to do in their old conversations. */
export function createIdeaMiner(services: IdeaMinerServices) {
  const { memoryManager, ideaStore, recordChange, clock } = services;
  const lists = createProposalLists<IdeaMinerProposal>(
    {
      pending: 'idea-miner-proposals.json',
      dismissed: 'idea-miner-dismissed.json',
      defaults: { context: '', sourceMemoryId: null, sourceTimestamp: null },
    },
    clock,
  );

  // They quote what the user has said, and what is deleted for good nobody may read there.
  memoryManager.onDeleted(({ lost = [] }) =>
    lists.forgetSources(dirname(memoryManager.baseMemoryPath), new Set(lost.map(({ id }) => id))),
  );

  async function scan(profileRoot: string, report: ScanReport): Promise<IdeaMinerScan> {
    report.showProgress('Sampling conversation history…');
    const { excerpts, hasRead, hasOld } = await sampleConversations(services);
    // Returns before a model is asked, so noteResults is not called and no change is recorded. The
    // message tells three cases apart: matching conversations that were all read, old ones that
    // hold no matching words, and none that are old enough.
    if (excerpts.length === 0) {
      return {
        success: true,
        proposalsAdded: 0,
        totalProposals: lists.readProposals(profileRoot).length,
        message: hasRead
          ? 'All matching conversations have been read already. New ones can be read a day after they took place.'
          : hasOld
            ? `No matching conversations found. None of yours holds words such as "${SEED_PHRASES[0]}" or "${SEED_PHRASES[1]}".`
            : 'No matching conversations found. Either there is nothing to mine yet, or the recency floor (24h) excluded everything available.',
      };
    }
    report.showProgress(`Asking model to surface ideas from ${excerpts.length} memories…`);
    // If this throws, nothing has been stored or tagged yet.
    const { elements } = await askForIdeas(withStop(services, report.signal), {
      system: SYSTEM_PROMPT,
      prompt: writeExcerpts(excerpts),
      functionKey: 'ideaMiner',
      feature: 'idea-mining',
      route: '/api/idea-miner',
    });
    // Looks among all the sampled excerpts, even those deleted since. Searching just the remaining
    // ones would make an idea from a deleted conversation look like one without a source, and the
    // filter below would let it through.
    const sourceOf = (element: unknown) => findSource(fieldText(recordOf(element).context), excerpts);
    // Checked after the model has answered, because the user may delete a conversation while
    // waiting. The filter compares excerpts by identity, so this list has to hold the same objects
    // as the sample.
    const remaining = await leaveOutDeleted(memoryManager, excerpts, { withDeleted: true });
    // An idea whose quotation matches no excerpt is kept, and is stored with null as its source
    // and time.
    const told = elements.filter((element) => {
      const source = sourceOf(element);
      return !source || remaining.includes(source);
    });
    // Only now, as the user may have decided on ideas meanwhile.
    const known = ideaStore.readIdeas(profileRoot).map(({ summary }) => summary);
    // The callback runs for proposals that are really added, not for duplicates or for elements
    // without a summary.
    const counts = await lists.addProposals(profileRoot, told, known, (element) => {
      const source = sourceOf(element);
      return {
        context: cutText(fieldText(element.context), MAX_CONTEXT_LENGTH),
        sourceMemoryId: source?.id ?? null,
        sourceTimestamp: source?.timestamp ?? null,
      };
    });
    // Comes after the proposals are stored: were the tags set first, a failure in between would
    // mark conversations as mined whose ideas were lost. Excerpts that gave no idea are tagged
    // too.
    await memoryManager.addTagsBatch(excerpts.map(({ id }) => ({ id, tag: MINED_TAG })));
    const { proposalsAdded } = counts;
    report.noteResults(proposalsAdded);
    recordChange(
      'ideas',
      `Idea miner scan: ${proposalsAdded} new proposal(s) from ${excerpts.length} memories`,
    );
    return {
      success: true,
      sampled: excerpts.length,
      ...counts,
      message:
        proposalsAdded > 0
          ? `Surfaced ${countOf(proposalsAdded, 'new idea')}. Review them in the Ideas view.`
          : 'No new ideas surfaced this round. The next scan reads conversations that none has read yet.',
    };
  }

  function addIdea(profileRoot: string, proposal: IdeaMinerProposal): Promise<unknown> {
    // Fields are picked one by one, so the proposal's id and confidence do not reach the idea. An
    // empty context becomes null.
    const { summary, context, sourceMemoryId, sourceTimestamp, theme } = proposal;
    const origin = { originalContext: context || null, sourceMemoryId, sourceTimestamp };
    return ideaStore.addIdea(profileRoot, { summary, ...origin, theme, source: 'mined' });
  }

  return { lists, scan, addIdea };
}

/**
 * The numbers help the model tell the excerpts apart. Its answer is traced by quotation, not by
 * number.
 */
function writeExcerpts(excerpts: readonly Excerpt[]): string {
  return [
    `Here are ${excerpts.length} excerpts from the user's old conversations. Identify any latent ideas worth resurfacing.`,
    ...excerpts.map(({ text }, index) => `[${index + 1}] ${text}`),
  ].join('\n\n');
}

function findSource(context: string, excerpts: readonly Excerpt[]): Excerpt | undefined {
  // Both sides go through quotedWords before they are compared, and the cut comes after it, so the
  // 60 characters are counted in the form that is searched. A quotation of 90 characters thus
  // still matches if the model strayed from the wording after the 60th. Where several excerpts
  // hold the words, the first one wins.
  const evidence = quotedWords(context).slice(0, EVIDENCE_LENGTH);
  // Empty evidence has to be ruled out, since an empty string is contained in every text and would
  // point to the first excerpt.
  return evidence ? excerpts.find(({ text }) => quotedWords(text).includes(evidence)) : undefined;
}
