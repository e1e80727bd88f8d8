/*
 * Holds the preview of one source as state and gives the caller a function to load it; nothing is
 * fetched at mount.
 */
import { useState } from 'react';
import type { SourceReference, TimelineSource } from '../../../../shared/timeline.js';
import { getJson } from '../../lib/api.js';
import { describeRefusal } from '../refusals.js';

/**
 * Loaded text is told from the other forms by its lack of a state field.
 */
type Preview = { state: 'none' | 'loading' } | { state: 'failed'; error: string } | TimelineSource;

/** The text of a source, loaded when it is first wanted and again after a failure. */
export function useSourcePreview({ kind, id = '' }: SourceReference) {
  const [preview, setPreview] = useState<Preview>({ state: 'none' });

  const load = async () => {
    // Goes on from none or failed, so text once loaded is not fetched again.
    if (!('state' in preview) || preview.state === 'loading') return;
    setPreview({ state: 'loading' });
    try {
      const path = `/api/timeline/source-preview/${encodeURIComponent(kind)}/${encodeURIComponent(id)}`;
      setPreview(await getJson<TimelineSource>(path));
    } catch (error) {
      setPreview({ state: 'failed', error: describeRefusal(error, (status) => `source-preview: ${status}`) });
    }
  };
  return { preview, load };
}
