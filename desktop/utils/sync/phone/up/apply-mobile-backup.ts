import { isReservedDeviceName } from '#base/paths/path-names.js';
import { hashText } from '#shared/texts/hash-text.js';
import { writePhoneStore } from '../phone-stores.js';
import { type Applier, applyEach, RecordConflict, readText, requireShortId } from './apply-each.js';

const DOMAIN = 'mobile-backup';
export const MAX_MOBILEBACKUP_BYTES = 4 * 1024 * 1024;

/** Copies of what lives on the phone alone, such as flash cards and game scores. */
export function createBackupApplier({ profileRoot }: { profileRoot: string }): Applier {
  return async function applyMobileBackup(changes) {
    const { applied } = changes;
    const { deviceId } = changes.device;
    const { count, failures } = await applyEach(changes, {
      domain: DOMAIN,
      prefix: 'error: ',
      async apply(entry) {
        const id = requireShortId(entry.id);
        if (!id) return false;
        const store = readText(entry.store);
        // It becomes the name of a file; some names are devices on Windows, which swallow what is written to them.
        if (!/^[a-z0-9-]{1,32}$/.test(store) || isReservedDeviceName(store)) {
          throw new RecordConflict('bad-store-key');
        }
        const data = toJson(entry.data);
        const textHash = await hashText(`${store}\n${data}`);
        // Each copy replaces the phone's last one as a whole, so that one too many does no harm.
        if (await applied.findArrived(DOMAIN, id, { deviceId, textHash }, () => false)) return false;
        if (Buffer.byteLength(data) > MAX_MOBILEBACKUP_BYTES) throw new RecordConflict('too-large');
        await writePhoneStore(profileRoot, { store, deviceId, data });
        await applied.remember([{ domain: DOMAIN, id, deviceId, textHash }]);
        return true;
      },
    });
    return { written: count, failures };
  };
}

function toJson(data: unknown): string {
  if (data === undefined) throw new RecordConflict('no-data');
  try {
    return JSON.stringify(data);
  } catch {
    // Nested too deeply.
    throw new RecordConflict('unserializable');
  }
}
