/*
 * Sends a document's text to the model in chunks, one after another, and hands the events it finds
 * to the proposals. Each chunk is told apart from the rest: its failure is noted and the loop goes
 * on. The outcome counts proposals, chunks and failures.
 */
import type { RouteContext } from '#desktop/server/route-context.js';
import type { TimelineProposal } from '#shared/profile/timeline.js';
import { withStop } from '../../../models/model-policy/with-stop.js';
import { createTimelineModel, type TimelineModelServices } from '../ask-timeline-model.js';
import { FOUND_EVENTS_FORM, readFoundEvents } from '../found-events.js';
import type { Proposals } from '../proposals.js';
import type { Timeline } from '../timeline.js';
import { chunkByParagraph } from './document-chunks.js';

export type DocumentEventsServices = TimelineModelServices & Pick<RouteContext, 'debugLog'>;

const DEFAULT_MIN_CONFIDENCE = 0.5;

const DOCUMENT_EXTRACTION_PROMPT = `You read one section of a personal document, such as a résumé, a CV, a list of publications, a portfolio or a biography, and find the dated events in it for a timeline of the person's life. Such documents hold jobs with their dates, education, publications, exhibitions and awards, projects and launches, and milestones of a biography.

Find each of these as an event of its own:
- every job begun, dated at its start, in words such as "Started as <title> at <employer>"
- a job left, dated at its end, only when the document gives that date and leaving was notable
- every degree, at the date of graduation
- every publication, exhibition or award with a clear date
- major launches and releases with a clear date
- moves, new directions and foundings

Pass over skills, summaries, objectives, contact details, references and boilerplate, the duties listed within a job, and whatever the section says twice.

Name titles, employers and institutions as the document does. "eventConfidence" says how certain the event and its date are.

${FOUND_EVENTS_FORM}`;

/** Finds events in the text of a document, and has the user decide on them. */
export function createDocumentEvents(
  services: DocumentEventsServices,
  timeline: Timeline,
  proposals: Proposals,
) {
  const { settingsManager, debugLog } = services;

  /** Ends early once nobody waits any more. Throws when no part of the document could be read by the model. */
  return async function proposeFromDocument(text: string, sourceDocument: string, isGivenUp: () => boolean) {
    const { timelineScanMinConfidence: wanted } = settingsManager.getSettings();
    // Checking the type instead of the truth of the value keeps a wanted 0 as it is.
    const minConfidence = typeof wanted === 'number' ? wanted : DEFAULT_MIN_CONFIDENCE;
    const askModel = createTimelineModel(withStop(services, undefined));
    // Read once, before the loop; what the loop itself finds is put beside it for each chunk.
    const events = await timeline.listEvents();
    // With the limit of 4000, paragraphs of 3000, 500 and 800 characters give two chunks: the
    // first two make 3502 with the blank line between them, and the third would make 4304.
    const chunks = chunkByParagraph(text);
    const found: TimelineProposal[] = [];
    const failures: unknown[] = [];
    for (const chunk of chunks) {
      // Looked at between chunks only, so an answer already asked for is still awaited and its
      // proposals are added.
      if (isGivenUp()) break;
      try {
        const answer = await askModel({ system: DOCUMENT_EXTRACTION_PROMPT, prompt: chunk });
        // The source fields come after the spread, so they win over fields of the same name in the
        // event.
        const proposed = readFoundEvents(answer, minConfidence).map((event) => ({
          ...event,
          sourceMemoryId: null,
          sourceMemoryContent: null,
          sourceDocument,
        }));
        // The model sees one chunk at a time and may name an event again, so the earlier finds are
        // passed along with the stored events.
        found.push(...(await proposals.addProposals(proposed, [...events, ...found])));
      } catch (error) {
        debugLog('[Timeline] a part of a document could not be read by the model');
        // Errors from reading the answer or adding proposals land here too. Of three chunks, two
        // failures still give a result with `unreadChunks` 2; a third has the last error thrown.
        failures.push(error);
      }
    }
    if (failures.length === chunks.length) throw failures.at(-1);
    return {
      proposalCount: found.length,
      processedChunks: chunks.length,
      ...(failures.length > 0 && { unreadChunks: failures.length }),
    };
  };
}
