/*
 * Loads the text of each version in a query of its own and reads the profile out of it. The
 * results keep the order of the versions, so callers can match them by index.
 */
import { useQueries } from '@tanstack/react-query';
import { explainSilence, readRefusal } from '#lib/server/api.js';
import { answers } from '#lib/server/use-answer.js';
import type { ProfileSnapshot } from '#shared/profile/profile.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { addressOfVersion } from './return-to-version.js';

/** The profile is null where the text is damaged, which can be read all the same. */
export type VersionContent = { text: string; profile: JsonRecord | null };

/**
 * Neither is there while the version is loading.
 */
type LoadedVersion = { content?: VersionContent; failure?: string };

/** What the versions say, in their order. */
export function useVersionContents(versions: ProfileSnapshot[]): LoadedVersion[] {
  return useQueries(
    {
      queries: versions.map(({ id }) => ({
        queryKey: [addressOfVersion(id)],
        queryFn: () => loadVersion(id),
      })),
      combine: (results) => results.map(({ data, error }) => ({ content: data, failure: error?.message })),
    },
    answers,
  );
}

async function loadVersion(id: string): Promise<VersionContent> {
  const response = await fetch(addressOfVersion(id)).catch(explainSilence);
  // fetch also resolves when the server refuses, so the status has to be tested; the catch before
  // it sees only requests that got no response.
  if (!response.ok) throw await readRefusal(response);
  const text = await response.text();
  return { text, profile: readProfile(text) };
}

function readProfile(text: string): JsonRecord | null {
  try {
    const { kestrelbAY_profile: profile } = JSON.parse(text);
    // Valid JSON without a record under that key gives an empty profile, which can still be
    // compared. Null is kept for text that fails to parse, and for the bare text null, which
    // cannot be taken apart.
    return isRecord(profile) ? profile : {};
  } catch {
    return null;
  }
}
