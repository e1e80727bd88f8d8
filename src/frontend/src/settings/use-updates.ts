import { useEffect, useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { showToast } from '#lib/window/toast.js';
import type { UpdateEventKind, UpdateState } from '#shared/application/desktop-bridge.js';
import { UPDATE_CHECK_FAILED, UPDATE_FEED_URL } from '#shared/application/update-feed.js';
import { isRecord } from '#shared/values/unknown-values.js';

type ShownUpdates = Pick<UpdateState, 'checking' | 'available' | 'error'>;

const NOTHING_KNOWN: ShownUpdates = { checking: false, available: null, error: null };

/** What the desktop knows of newer releases. In a plain browser nothing is known, and a check says so. */
export function useUpdates() {
  const [version, setVersion] = useState('');
  const [updates, setUpdates] = useState(NOTHING_KNOWN);
  const { attempt, isRunning } = useAttempts();

  useEffect(() => {
    const desktop = getDesktopBridge();
    if (!desktop) return;
    // The line below the button shows what is known, and leaves out the rest.
    desktop.getAppVersion().then(setVersion, () => {});
    desktop.getUpdateStatus().then(
      ({ error, ...known }) => setUpdates({ ...known, error: error && explain(error) }),
      () => {},
    );
    return desktop.onUpdateEvent((kind, payload) => {
      setUpdates((updates) => ({ ...updates, ...changeBy(kind, payload) }));
    });
  }, []);

  async function checkNow() {
    const desktop = getDesktopBridge();
    if (!desktop) {
      showToast('Update checks only available in packaged app', 3500);
      return;
    }
    await attempt('Check failed', async () => {
      const result = await desktop.checkForUpdate();
      if ('error' in result) throw new Error(explain(result.error));
      if (!('skipped' in result)) showToast('Check complete');
      else showToast(result.skipped === 'dev' ? 'Skipped — dev mode' : 'Skipped — update checks are off');
    });
  }

  return { version, updates, isChecking: isRunning() || updates.checking, checkNow };
}

/** The check tells nobody more than this, and the user wants to know what to do. */
function explain(error: string): string {
  if (error !== UPDATE_CHECK_FAILED) return error;
  const { host } = new URL(UPDATE_FEED_URL);
  return `${host} cannot be reached, or has no release to tell of. Your version works on as it is.`;
}

function changeBy(kind: UpdateEventKind, payload: unknown): Partial<ShownUpdates> {
  switch (kind) {
    case 'update:checking':
      return { checking: true, error: null };
    case 'update:available':
      // The checker's own record of the release.
      return { checking: false, available: payload as ShownUpdates['available'] };
    case 'update:not-available':
      return { checking: false, available: null };
    case 'update:error':
      return { checking: false, error: isRecord(payload) ? explain(String(payload.message)) : null };
  }
}
