import { type JsonRecord, recordOf } from '../values/unknown-values.js';

/** How the user wants to be called, and what they do. Empty texts until they have said so. */
export type UserIdentity = { name: string; profession: string };

/** What `GET /api/active-profile` answers: whose data the interface shows. */
export type ActiveProfile = { id: string; name: string; type: 'human' | 'ai'; userDataRoot: string };

/** A profile that lacks the name or profession which the user gave elsewhere, such as in the set-up, with them. */
export function introduceUser(profile: JsonRecord, { name, profession }: UserIdentity): JsonRecord {
  const core = recordOf(profile.core_profile);
  return {
    ...profile,
    core_profile: { ...core, name: core.name || name, profession: core.profession || profession },
  };
}
