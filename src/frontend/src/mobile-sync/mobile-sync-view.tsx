/*
 * Puts together the screen for syncing with phones. `useMobileSync` holds the state and the
 * actions, and the cards only show what they are given and report clicks back. The parts of the
 * state are known separately, so a card appears as soon as its own part is there, even if another
 * could not be read. `isBusy` goes to every card, so that no second change starts while one is
 * under way.
 */
import { useFirstLoad } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import type { SyncLanAnswer } from '#shared/application/mobile-sync.js';
import { PairedDevices } from './paired-devices.js';
import { PairingCard } from './pairing-card.js';
import { PHONE_APP } from './phone-app.js';
import { SendKeysCard } from './send-keys-card.js';
import { useMobileSync } from './use-mobile-sync.js';
import { WifiCard } from './wifi-card.js';

export function MobileSyncView() {
  const sync = useMobileSync();
  const { lan, devices, offer, isSendingKeys, error, isBusy } = sync;
  const isLoading = useFirstLoad(sync.isLoading);
  // An error stands above the cards and does not replace them. Retry is offered only when the
  // state itself could not be read; after a failed action the notice comes without it. The
  // description follows `isSendingKeys`, because its promise that the API keys stay on this
  // computer holds only while that is off.
  return (
    <Screen
      title="Mobile Sync"
      description={
        <>
          Pair the <em>{PHONE_APP}</em> app on your phone. Your context syncs directly over your home Wi-Fi —
          no servers, no cloud. Sync data is end-to-end encrypted
          {isSendingKeys ? ' and holds your API keys.' : '; your API keys stay on this computer.'}
        </>
      }
    >
      {error && (
        <RetryNotice onRetry={sync.isStateUnknown ? sync.reload : undefined}>
          {sync.isStateUnknown && 'What is on and which phones are paired could not be read. '}
          {error}
        </RetryNotice>
      )}
      {sync.needsNewBeginning && (
        <Notice
          tone="bad"
          action={
            <Button size="small" disabled={isBusy} onClick={sync.beginAnew}>
              Begin anew
            </Button>
          }
        >
          No phone can sync: the list of what each one has sent is damaged, and so is its copy. Your notes and
          chats are safe, and phones stay paired. When you begin anew, each phone sends what it has once more,
          and what is here already does not come twice.
        </Notice>
      )}
      {isLoading ? (
        <LoadingState />
      ) : (
        <>
          {sync.isLanKnown && (
            <>
              <WifiCard
                lan={lan}
                isBusy={isBusy}
                onSwitch={sync.switchLan}
                onUseOtherPort={sync.useOtherPort}
              />
              <PairingCard
                offer={offer}
                obstacle={findObstacle(lan)}
                isBusy={isBusy}
                onPair={sync.beginPairing}
              />
            </>
          )}
          {sync.areKeysKnown && (
            <SendKeysCard isOn={isSendingKeys} isBusy={isBusy} onSwitch={sync.switchKeys} />
          )}
          {devices && <PairedDevices devices={devices} isBusy={isBusy} onUnpair={sync.unpair} />}
        </>
      )}
    </Screen>
  );
}

/** Why no phone could reach this computer, whatever code it is shown. */
function findObstacle({ running, addresses }: SyncLanAnswer): string | null {
  // Comes first because the addresses matter only while the sync is running. Null as a result
  // means that nothing stands in the way, and `PairingCard` then enables its button.
  if (!running) return 'Turn on Wi-Fi sync first.';
  // Only a list known to be empty is an obstacle. When `addresses` is missing, the comparison
  // gives false and pairing stays possible.
  return addresses?.length === 0 ? 'Connect this computer to your Wi-Fi first.' : null;
}
