/*
 * Condenses the newest working profile page of the notebook into one summary line and a few
 * observations for the brief. The page content is taken as unknown values and read field by field.
 * Observations pass the check on their folder before the latest are picked, so a withheld one
 * neither takes up a place nor displaces one like it.
 */
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { NotebookManager } from '../../knowledge/notebook/notebook-types.js';
import { isAlike } from '../collaboration/alike-notes.js';
import { parsePageContent, WORKING_PROFILE_TITLE } from '../collaboration/working-profile-page.js';
import { asText } from '../wfp/protocol-fields.js';
import type { BriefSections } from './brief-markdown.js';

const MAX_OBSERVATIONS = 5;

type CollaborationPart = Pick<BriefSections, 'collaborationSummary' | 'recentObservations'>;

/**
 * How the user and the agents work together; null where the notebook has no page on it. `isToldOf` tells whether whoever asks may
 * hear of what was done in a folder.
 */
export async function readCollaborationPart(
  notebookManager: Pick<NotebookManager, 'searchPages'>,
  profileId: string,
  isToldOf: (folder: string) => boolean,
): Promise<CollaborationPart | null> {
  const pages = await notebookManager.searchPages(profileId, WORKING_PROFILE_TITLE, { titleOnly: true });
  // A date that cannot be parsed counts as 0 and sorts last; NaN would leave the order undefined.
  const timeOf = ({ updatedAt }: { updatedAt: string }) => Date.parse(updatedAt) || 0;
  const [latest] = pages.sort((a, b) => timeOf(b) - timeOf(a));
  if (!latest) return null;
  const profile = recordOf(await parsePageContent(latest.content));
  const { totalSessions } = recordOf(profile.interactionPatterns);
  const { autonomyLevel, communicationPreference } = recordOf(profile.workingStyle);
  // What is missing or 0 gives no phrase. 12 sessions and the autonomy "high" become "12 sessions
  // together. autonomy: high."
  const phrases = [
    totalSessions && `${asText(totalSessions)} sessions together`,
    autonomyLevel && `autonomy: ${asText(autonomyLevel)}`,
    communicationPreference && `communication: ${asText(communicationPreference)}`,
  ].filter(Boolean);
  return {
    collaborationSummary: phrases.length > 0 ? `${phrases.join('. ')}.` : null,
    recentObservations: pickLatest(
      listOf(profile.observations).flatMap((entry) => {
        // An entry that names no folder is told to everyone. One without `note` is turned into
        // text as a whole.
        const { note, category, folder } = recordOf(entry);
        if (folder && !isToldOf(textOf(folder))) return [];
        return { note: asText(note || entry), category: asText(category) || 'general' };
      }),
    ),
  };
}

/** What was observed in every session is told once. */
function pickLatest(observations: CollaborationPart['recentObservations']) {
  const picked: CollaborationPart['recentObservations'] = [];
  // Goes from the end of the list, so of repeated notes the last one stays. `unshift` restores the
  // order: A, B, A gives B, A.
  for (const observation of observations.toReversed()) {
    if (picked.length === MAX_OBSERVATIONS) break;
    const told = picked.map(({ note }) => note);
    if (!told.includes(observation.note) && !isAlike(observation.note, told)) picked.unshift(observation);
  }
  return picked;
}
