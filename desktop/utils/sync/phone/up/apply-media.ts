/*
 * Stores each photo under the phone's id, or under one made from that id and the device when the
 * first holds something else. What is stored decides, so a photo sent again finds itself and
 * counts as written.
 */
import { hasMedia, isMedia, saveMedia } from '../../mobile-media-store/mobile-media-store.js';
import { idOnDesktop } from '../applied-records.js';
import { type Applier, applyEach, RecordConflict, readText } from './apply-each.js';

/** Photos from the phone's chat with the assistant. */
export function createMediaApplier({ profileRoot }: { profileRoot: string }): Applier {
  return async function applyMedia(changes) {
    const { count, failures } = await applyEach(changes, {
      domain: 'media',
      async apply({ id, mime, dataB64 }) {
        if (!id || !dataB64) throw new RecordConflict('malformed-media');
        const type = mime || 'image/jpeg';
        // Two phones may give the same id to different photos.
        for (const name of [id, idOnDesktop(readText(id), changes.device.deviceId)]) {
          // An existing file is never overwritten here; the comparison below tells whether it is
          // this photo or the next name must be tried.
          if (!(await hasMedia(profileRoot, name, type))) await saveMedia(profileRoot, name, type, dataB64);
          if (await isMedia(profileRoot, name, type, dataB64)) return true;
        }
        throw new RecordConflict('id-in-use');
      },
    });
    return { written: count, failures };
  };
}
