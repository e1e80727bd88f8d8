/*
 * Holds the state and the actions of the phone sync screen. Three server answers (LAN listener,
 * key sending, paired devices) are read through useAnswer, while the pairing offer and the last
 * failed action are kept here. Each action runs through attempt, which is given setError for its
 * failures. Actions that get the new state back store it with setAnswer, and those that can affect
 * several answers reload everything under the sync address.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type {
  PairingOffer,
  SendKeysAnswer,
  SyncDeviceList,
  SyncLanAnswer,
  SyncLanChange,
} from '#shared/application/mobile-sync.js';

const LAN = '/api/sync/lan';
const KEYS = '/api/sync/send-keys';
const DEVICES = '/api/sync/devices';

/** Nothing can be switched before the state is known. */
const UNKNOWN_LAN: SyncLanAnswer = { available: false, running: false };

export function useMobileSync() {
  const [offer, setOffer] = useState<PairingOffer | null>(null);
  // Computers come into other networks, and have other addresses there.
  const lan = useAnswer<SyncLanAnswer>(LAN, { everyMs: 5000 });
  // Not polled, unlike the other two: switchKeys stores the server's answer itself.
  const keys = useAnswer<SendKeysAnswer>(KEYS);
  // While a code is shown, the phone that reads it appears by itself.
  const devices = useAnswer<SyncDeviceList>(DEVICES, { everyMs: offer ? 3000 : undefined });
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  // Counts as off until the answer is there; areKeysKnown tells the two cases apart.
  const isSendingKeys = keys.data?.enabled ?? false;
  // Only the first failure is shown, with the listener's before the others.
  const loadError = lan.error ?? devices.error ?? keys.error;

  // Serves both the plain switch and the change of port, which differ only in what they send.
  async function changeLan(wanted: SyncLanChange) {
    await attempt({ otherwise: 'Failed to change LAN listener' }, async () => {
      const answer = await sendJson<SyncLanAnswer>('POST', LAN, wanted);
      // Stored before the check below, so the card has the listener's state even when that check
      // throws.
      setAnswer<SyncLanAnswer>(LAN, () => answer);
      // A code is of no use without the listener. Dropping the offer also ends the 3-second
      // polling of the devices.
      if (!wanted.enabled) setOffer(null);
      // A port that is taken has a way out, which its card offers.
      else if (!answer.running && !answer.isPortTaken) {
        throw new Error(`Wi-Fi sync did not start: port ${answer.port} cannot be used.`);
      }
    });
    // The three addresses share this prefix, so one call covers them all.
    await reloadAnswers('/api/sync/');
  }

  // Sends the opposite of the last known state, then stores what the server says it is now, not
  // what was asked for.
  function switchKeys() {
    return attempt({ otherwise: 'Failed to change key sync' }, async () => {
      const answer = await sendJson<SendKeysAnswer>('POST', KEYS, { enabled: !isSendingKeys });
      setAnswer<SendKeysAnswer>(KEYS, () => answer);
    });
  }

  function beginPairing() {
    return attempt({ otherwise: 'Failed to start pairing' }, async () => {
      setOffer(await sendJson<PairingOffer>('POST', '/api/sync/pair/begin'));
    });
  }

  async function unpair(deviceId: string) {
    // The id is encoded because it becomes one segment of the path; a slash in it would otherwise
    // address something else.
    await attempt('The phone was not unpaired', () =>
      sendJson('DELETE', `${DEVICES}/${encodeURIComponent(deviceId)}`),
    );
    await reloadAnswers('/api/sync/');
  }

  async function beginAnew() {
    await attempt('Sync did not begin anew', () => sendJson('POST', '/api/sync/begin-anew'));
    await reloadAnswers('/api/sync/');
  }

  return {
    lan: lan.data ?? UNKNOWN_LAN,
    isLoading: lan.isLoading || keys.isLoading || devices.isLoading,
    isLanKnown: lan.data !== null,
    areKeysKnown: keys.data !== null,
    devices: devices.data?.devices ?? null,
    offer,
    isSendingKeys,
    error: error ?? loadError,
    /** Nothing was changed: the state itself could not be read. */
    isStateUnknown: error === null && loadError !== null,
    reload: () => reloadAnswers('/api/sync/'),
    isBusy: isRunning(),
    // With no answer yet this would ask for "on", as !undefined is true. UNKNOWN_LAN has
    // available: false, which keeps the Wi-Fi card's button disabled until then.
    switchLan: () => changeLan({ enabled: !lan.data?.running }),
    useOtherPort: () => changeLan({ enabled: true, onOtherPort: true }),
    switchKeys,
    beginPairing,
    unpair,
    needsNewBeginning: devices.data?.isStateDamaged ?? false,
    beginAnew,
  };
}
