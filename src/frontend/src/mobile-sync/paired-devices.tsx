/*
 * Lists the phones that are paired, each with its times and a button to unpair it. Revoked devices
 * are filtered out here, so callers may pass the list as they got it. The component changes
 * nothing itself: it reports the id, and the phone goes once the parent passes a new list.
 */
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { formatDay, formatMoment } from '#lib/words/format-times.js';
import type { ListedDevice } from '#shared/application/mobile-sync.js';

type PairedDevicesProps = {
  /** Null until they are loaded. */
  devices: ListedDevice[] | null;
  isBusy: boolean;
  onUnpair: (deviceId: string) => void;
};

export function PairedDevices({ devices, isBusy, onUnpair }: PairedDevicesProps) {
  // While the devices are still null this gives an empty list, and the text "No devices paired
  // yet." stays away too, since nothing is known yet.
  const paired = devices?.filter(({ revoked }) => !revoked) ?? [];
  return (
    <Card title="Paired devices">
      {devices?.length === 0 && <p className="text-ink-faint text-sm">No devices paired yet.</p>}
      <ul aria-label="Paired devices" className="flex flex-col divide-y divide-line">
        {paired.map((device) => (
          <SubjectItem
            key={device.deviceId}
            className="flex items-center justify-between gap-4 py-3 last:pb-0"
          >
            <div className="min-w-0">
              <p className="break-words font-medium">
                <SubjectName>{device.name}</SubjectName>
              </p>
              <p className="mt-0.5 text-ink-faint text-sm">
                <DeviceTimes {...device} />
              </p>
            </div>
            <Button look="danger" size="small" disabled={isBusy} onClick={() => onUnpair(device.deviceId)}>
              Unpair
            </Button>
          </SubjectItem>
        ))}
      </ul>
    </Card>
  );
}

/**
 * Only the day of pairing and the last sync are always told, the latter as "never" before the
 * first one. The delivery of API keys stands out in colour, and it and the profile are left out
 * when there is nothing to tell.
 */
function DeviceTimes({ pairedAt, lastSyncAt, keysDeliveredAt, profileId }: ListedDevice) {
  return (
    <>
      paired {formatDay(pairedAt)} · last sync {lastSyncAt ? formatMoment(lastSyncAt) : 'never'}
      {keysDeliveredAt && (
        <span className="text-sun"> · API keys delivered {formatDay(keysDeliveredAt)}</span>
      )}
      {profileId && ` · ${profileId}`}
    </>
  );
}
