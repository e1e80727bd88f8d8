import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { endProcessTree } from '#base/processes/process-tree.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { removeAbandonedLock } from './abandoned-lock.js';
import { type DevToolsPipe, openDevToolsPipe } from './devtools-pipe.js';
import { forgetTypedTexts, noteEmptied } from './forgetful-browser.js';

const START_TIMEOUT_MS = 30_000;

/** Nothing of the browser's own: no account, no sync, no updates, no prompts of the system's key store. */
const QUIET_FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  // Docks of Linux show windows under this name.
  '--class=Kestrelbay',
  '--use-mock-keychain',
  // Pages that models write take no keys typed elsewhere, one in an endless loop stops only itself, and none reaches out:
  // browsers before version 156 heed that header only when they are told to.
  '--enable-features=BlockingFocusWithoutUserActivation,IsolateSandboxedIframes:grouping/per-document,' +
    'ConnectionAllowlists,OverrideConnectionAllowlistOriginTrial',
];

/** A browser process with its first page. */
type LaunchedBrowser = {
  process: ChildProcess;
  pipe: DevToolsPipe;
  targetId: string;
  /** Commands of the page carry it. */
  sessionId: string;
};

export async function launchBrowser(options: {
  browserPath: string;
  profileDir: string;
  flags: string[];
}): Promise<LaunchedBrowser> {
  const { browserPath, profileDir, flags } = options;
  await removeAbandonedLock(profileDir);
  const hasOldCache = await forgetTypedTexts(profileDir);
  // Browsers refuse to sandbox their pages for the superuser, and say so in every window.
  const rootFlags = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const child = spawn(
    browserPath,
    ['--remote-debugging-pipe', `--user-data-dir=${profileDir}`, ...QUIET_FLAGS, ...rootFlags, ...flags],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // Signals of the terminal would end its pages before they have saved. It ends with its pipes at the latest.
      detached: process.platform !== 'win32',
      // On Linux a window is there before its page, in the colour of the desktop's theme: a light one would flash.
      env: { ...process.env, GTK_THEME: 'Adwaita:dark' },
    },
  );
  const pipe = openDevToolsPipe(child);
  const abandon = () => endProcessTree(child, 'SIGKILL');
  process.once('exit', abandon);
  const timeout = new AbortController();
  const tooLate = delay(START_TIMEOUT_MS, undefined, { signal: timeout.signal }).then(() => {
    throw new Error('The browser opened no window');
  });
  try {
    // It may also wait for an answer of the user's, and say nothing at all.
    const page = await Promise.race([attachToFirstPage(pipe), tooLate, pipe.closed]);
    if (hasOldCache) {
      await pipe.send('Network.clearBrowserCache', {}, page.sessionId);
      await noteEmptied(profileDir);
    }
    return { process: child, pipe, ...page };
  } catch (error) {
    abandon();
    throw error;
  } finally {
    process.off('exit', abandon);
    timeout.abort();
  }
}

/** Ends the browser without asking its pages. They can still keep what they hold. */
export async function closeBrowser({ process, pipe, targetId }: LaunchedBrowser): Promise<void> {
  if (process.exitCode !== null || process.signalCode !== null) return;
  const ended = once(process, 'exit');
  const pageClosed = new Promise<unknown>((resolve) => {
    pipe.on('Target.targetDestroyed', (target) => target.targetId === targetId && resolve(null));
    // Ended with the browser, a page would not even hear of it. One that is gone already cannot be closed.
    pipe.send('Target.closeTarget', { targetId }).catch(resolve);
  });
  await Promise.race([ended, pageClosed, delay(1500, undefined, { ref: false })]);
  pipe.send('Browser.close').catch(() => {});
  await Promise.race([ended, delay(3000, undefined, { ref: false })]);
  process.kill('SIGKILL');
}

async function attachToFirstPage(pipe: DevToolsPipe): Promise<{ targetId: string; sessionId: string }> {
  const found = new Promise<string>((resolve) => {
    pipe.on('Target.targetCreated', ({ targetInfo }) => {
      if (isRecord(targetInfo) && targetInfo.type === 'page') resolve(String(targetInfo.targetId));
    });
  });
  await pipe.send('Target.setDiscoverTargets', { discover: true });
  const targetId = await found;
  const { sessionId } = await pipe.send('Target.attachToTarget', { targetId, flatten: true });
  return { targetId, sessionId: String(sessionId) };
}
