import { hasMedia, saveMedia } from '../../mobile-media-store/mobile-media-store.js';
import { type Applier, applyEach, RecordConflict } from './apply-each.js';

/** Photos from the phone's chat with the assistant. */
export function createMediaApplier({ profileRoot }: { profileRoot: string }): Applier {
  return async function applyMedia(changes) {
    const { count, failures } = await applyEach(changes, {
      domain: 'media',
      async apply({ id, mime, dataB64 }) {
        if (!id || !dataB64) throw new RecordConflict('malformed-media');
        const type = mime || 'image/jpeg';
        if (!(await hasMedia(profileRoot, id, type))) await saveMedia(profileRoot, id, type, dataB64);
        return true;
      },
    });
    return { written: count, failures };
  };
}
