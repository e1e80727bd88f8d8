import { readPortrait } from '#shared/profile/profile-portrait.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import { readIndex } from '../../knowledge/keystones/keystone-index.js';
import { readMetadata } from '../../system/profiles/profile-metadata.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import { readProfileOf } from '../profile-store/read-profile-of.js';

/** Rules and constraints say how to talk with the user, not what they care about. */
const INTEREST_CATEGORIES = ['identity', 'preference', 'objective', 'glossary'];
/** Bounds the prompt, however many keystones there are. */
const MINING_KEYSTONE_CAP = 60;
const MAX_BIO_LENGTH = 400;

/**
 * What is known of the user, one `[label] fact` each. An unreadable file only means fewer of them, and so does a private fact:
 * search engines and news sites are asked for what becomes an interest.
 */
export async function collectKeystoneSeeds(memoryPath: string): Promise<string[]> {
  const { approved = [] } = await runAs('outside', () => readIndex(memoryPath)).catch(() => ({
    approved: [],
  }));
  return approved
    .filter(({ category, status }) => {
      return INTEREST_CATEGORIES.includes(category ?? '') && (!status || status === 'active');
    })
    .flatMap(({ category, content }) => {
      const fact = textOf(content).trim();
      return fact ? [`[${category}] ${fact}`] : [];
    })
    .slice(0, MINING_KEYSTONE_CAP);
}

export async function collectProfileSeeds(resolvedPaths: { memoryPath: string }): Promise<string[]> {
  const profileRoot = requireProfileRoot(resolvedPaths);
  const described = await readProfileOf(profileRoot);
  const { profession, primary_focus } = recordOf(described.core_profile);
  const { development_tools, custom_tools } = recordOf(described.tools_and_workflows);
  // Other programs may have put facts into the profile's list entry as well.
  const profile = readMetadata(profileRoot) ?? {};
  const tools = recordOf(profile.tools);
  const lists: [label: string, entries: unknown][] = [
    ['domain', described.domain_expertise],
    ['value', described.values_and_priorities],
    ['tool', development_tools],
    ['tool', custom_tools],
    ['focus', [primary_focus]],
    ['domain', recordOf(profile.domain_expertise).domains],
    ['domain', profile.domains],
    ['value', recordOf(profile.values_and_priorities).values],
    ['value', profile.values],
    ['tool', tools.development_tools],
    ['tool', tools.custom_tools],
  ];
  const seeds = lists.flatMap(([label, entries]) =>
    listOf(entries).flatMap((entry) => {
      const fact = describeEntry(entry);
      return fact ? [`[${label}] ${fact}`] : [];
    }),
  );
  const bio = cutText((textOf(profile.bio) || readPortrait(described)).trim(), MAX_BIO_LENGTH);
  const role = (textOf(profile.role) || textOf(profession)).trim();
  return [...seeds, ...(bio ? [`[bio] ${bio}`] : []), ...(role ? [`[role] ${role}`] : [])];
}

function describeEntry(entry: unknown): string {
  if (!isRecord(entry)) return textOf(entry);
  const description = textOf(entry.description);
  const name = textOf(entry.name);
  return name && description ? `${name} — ${description}` : name;
}
