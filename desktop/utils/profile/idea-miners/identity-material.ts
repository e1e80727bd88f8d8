/*
 * Gathers what is known of the user and of Lumora and lays it out as one text under headings. Two
 * readers fetch the profile lines and the newest self-notes of a profile folder, while the other
 * parts of the material are handed in. describeIdentity reads no files: it cuts the lists to their
 * limits, turns them into sections and drops the empty ones.
 */
import { GENERA, LUMORA } from '#shared/lumora/lumora-identity.js';
import type { Keystone } from '#shared/memory/keystones.js';
import type { IdeaItem, IdeaStatus } from '#shared/plans/ideas.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { notesOf, openSelfNotes } from '../../assistant/lumora-identity/identity-notes.js';
import { readMetadata } from '../../system/profiles/profile-metadata.js';
import { profileOf } from '../profile-store/profile-document.js';
import { readProfileOf } from '../profile-store/read-profile-of.js';

export type IdentityMaterial = {
  /** Lumora's, or empty. */
  brief: string;
  profile: string[];
  keystones: readonly Keystone[];
  selfNotes: { source: string; content: string }[];
  ideas: readonly IdeaItem[];
  dismissedProposals: readonly string[];
};

const MAX_KEYSTONES = 25;
const MAX_NOTES = 4;
const MAX_NOTE_LENGTH = 400;
/**
 * Counted from the end of the list, which is where dismiss in proposal-lists appends, so the
 * latest ones are kept.
 */
const MAX_DISMISSED_PROPOSALS = 50;
const MAX_IDEAS: Record<IdeaStatus, number> = { built: 20, open: 30, shelved: 20, dismissed: 30 };

/** What the profile says of the user, one line for each field. None when it cannot be read. */
export async function readUserProfile(profileRoot: string): Promise<string[]> {
  const profile = await readProfileOf(profileRoot);
  const document = readMetadata(profileRoot) ?? {};
  // The places where the core fields may stand, in order of preference. The first that is an
  // object is taken whole: a name missing there is not looked up in the next one.
  const cores = [profileOf(document).core_profile, document.core_profile, document];
  const { name, profession, interests, values } = recordOf(cores.find(isRecord));
  const core = recordOf(profile.core_profile);
  // Single fields prefer the profile from readProfileOf and fall back on the core found above.
  // Lists are joined from both: the domain "GIS" and the interest "maps" give "Interests: GIS,
  // maps". Two empty lists join to an empty string, which gets no line.
  const fields = {
    Name: core.name || name,
    Profession: core.profession || profession,
    'Primary focus': core.primary_focus,
    Interests: [...listOf(profile.domain_expertise), ...listOf(interests)].join(', '),
    Values: [...listOf(profile.values_and_priorities), ...listOf(values)].join(', '),
  };
  return Object.entries(fields).flatMap(([label, value]) => (value ? [`${label}: ${value}`] : []));
}

/** The newest note of Lumora and of each family of models. */
export async function readRecentSelfNotes(profileRoot: string): Promise<IdentityMaterial['selfNotes']> {
  // Notes that cannot be read count as none, so the rest of the material can still be used.
  const notes = await openSelfNotes(profileRoot)
    .read()
    .catch(() => ({}));
  // Sources without a note drop out before the cut and take up no place. Lumora stands first, so
  // the limit falls on the model families at the end.
  return [LUMORA, ...GENERA]
    .flatMap((source) => {
      const [newest] = notesOf(notes, source);
      return newest?.content ? [{ source, content: newest.content }] : [];
    })
    .slice(0, MAX_NOTES);
}

/** All that there is, under headings; what is missing has none. */
export function describeIdentity(material: IdentityMaterial): string {
  const { brief, profile, keystones, selfNotes, ideas, dismissedProposals } = material;
  // Filtered before the cut, so each status has its full quota however the ideas are mixed: 40
  // open and 5 built ones give 30 and 5.
  const listIdeas = (status: IdeaStatus) =>
    ideas
      .filter((idea) => idea.status === status)
      .slice(0, MAX_IDEAS[status])
      .map(({ summary }) => summary);
  // Two sections inside a larger one. With no open and no shelved ideas both are empty, and the
  // outer heading goes as well.
  const considered = [
    writeSection('Currently open:', toItems(listIdeas('open'))),
    writeSection('Shelved for later:', toItems(listIdeas('shelved'))),
  ];
  return [
    writeSection('[LUMORA IDENTITY BRIEF]', brief),
    writeSection('[PROFILE]', profile.join('\n')),
    writeSection(
      '[KEYSTONES — CURATED FACTS]',
      toItems(
        keystones
          .slice(0, MAX_KEYSTONES)
          .map(({ category, content }) => `[${category || 'note'}] ${content}`),
      ),
    ),
    writeSection(
      '[RECENT SELF-NOTES]',
      selfNotes.map(({ source, content }) => `(${source}) ${cutText(content, MAX_NOTE_LENGTH)}`).join('\n\n'),
    ),
    writeSection('[BUILT IDEAS — TASTE SIGNAL]', toItems(listIdeas('built'))),
    writeSection("[ALREADY CONSIDERED — DON'T DUPLICATE]", considered.filter(Boolean).join('\n\n')),
    writeSection('[PREVIOUSLY DISMISSED — DO NOT PROPOSE THESE]', toItems(listIdeas('dismissed'))),
    writeSection(
      '[PREVIOUSLY DISMISSED PROPOSALS — DO NOT PROPOSE THESE EITHER]',
      toItems(dismissedProposals.slice(-MAX_DISMISSED_PROPOSALS)),
    ),
  ]
    .filter(Boolean)
    .join('\n\n');
}

function writeSection(header: string, body: string): string {
  // An empty body gives an empty string instead of a bare heading, and the filter in
  // describeIdentity removes it.
  return body && `${header}\n${body}`;
}

function toItems(lines: readonly string[]): string {
  // No lines give an empty string, which writeSection relies on to leave the section out.
  return lines.map((line) => `- ${line}`).join('\n');
}
