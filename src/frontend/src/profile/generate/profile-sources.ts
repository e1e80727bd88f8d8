import { create } from 'zustand';

/** What a model may read besides the memories. */
type ProfileSources = { includeKeystones: boolean; includeTimeline: boolean };

const useSources = create<ProfileSources>(() => ({ includeKeystones: false, includeTimeline: false }));

/** The same wherever a model writes of the user: the whole profile, or one field of it. */
export function useProfileSources() {
  const sources = useSources();
  return {
    sources,
    changeSources: (changes: Partial<ProfileSources>) => useSources.setState(changes),
  };
}
