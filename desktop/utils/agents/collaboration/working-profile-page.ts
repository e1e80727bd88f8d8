import type { WorkingProfile } from '#shared/agents/agent-records.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { toPageText } from '../../knowledge/notebook/page-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';

export const WORKING_PROFILE_TITLE = 'Working Profile';

const PAGE_HEADER =
  "> _**AI-maintained page.** Kestrelbay's in-app and partner AI agents append observations here as they work with " +
  'you. Each entry below has a `source` field tagging authorship (`user` / `mcp-agent` / `auto-extracted`). Edit the ' +
  'JSON freely — the app preserves your changes on the next read._';

export function createEmptyProfile(): WorkingProfile {
  return {
    workingStyle: {},
    sharedVocabulary: [],
    interactionPatterns: {},
    trustCalibration: {},
    observations: [],
  };
}

export function buildPageContent(profile: WorkingProfile): string {
  return `${PAGE_HEADER}\n\n\`\`\`json\n${JSON.stringify(profile, null, 2)}\n\`\`\`\n`;
}

/** Null when the page holds none that can be read, for example after a slip of its owner's hand. */
export async function parsePageContent(content: string): Promise<WorkingProfile | null> {
  const profile = parseModelJson(await toPageText(content));
  return isRecord(profile) ? profile : null;
}

/**
 * The page as others may read it, without what was observed in private projects. Of one that cannot be parsed, nobody can tell
 * what that is.
 */
export async function leaveOutPrivate(
  content: string,
  isTold: (record: { projectId: string }) => boolean,
): Promise<string> {
  const profile = await parsePageContent(content);
  if (!profile) return '';
  const observations = listOf(profile.observations);
  const told = observations.filter((observation) => {
    const folder = textOf(recordOf(observation).folder);
    return !folder || isTold({ projectId: folder });
  });
  return told.length === observations.length ? content : buildPageContent({ ...profile, observations: told });
}
