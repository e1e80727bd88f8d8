import { nameInProfile } from '../window/window-profile.js';
import type { WorkState } from './work-list.js';

type Message<Result> = { work: WorkState<Result> } | 'who works?' | 'stop';

type Own<Result> = {
  read: () => WorkState<Result> | null;
  show: (work: WorkState<Result> | null) => void;
  stop: () => void;
};

/** Shows the work of one window in all of them, for as long as that window is there. */
export function shareWork<Result>(name: string, { read, show, stop }: Own<Result>) {
  const sharedName = nameInProfile(`work/${name}`);
  // Tests without a page have no other windows.
  const channel = globalThis.window && new BroadcastChannel(sharedName);
  let isOwn = false;
  let isWatched = false;

  const send = (message: Message<Result>) => channel?.postMessage(message);
  const tell = () => {
    const work = read();
    if (isOwn && work) send({ work });
  };

  channel?.addEventListener('message', ({ data }: MessageEvent<Message<Result>>) => {
    if (data === 'who works?') tell();
    else if (data === 'stop') isOwn && stop();
    else if (!isOwn) {
      show(data.work);
      if (data.work.isRunning) void watch();
    }
  });
  send('who works?');

  /** The window that works holds the lock, and a browser takes it from one that is gone. */
  async function watch(): Promise<void> {
    if (isWatched) return;
    isWatched = true;
    await navigator.locks?.request(sharedName, () => {
      isWatched = false;
      if (!isOwn && read()?.isRunning) show(null);
    });
  }

  return {
    tell,
    /** Shows this window's work in the others. Returns a function that ends this. */
    begin(): () => void {
      isOwn = true;
      let release = () => {};
      const end = new Promise<void>((resolve) => {
        release = resolve;
      });
      void navigator.locks?.request(sharedName, () => end);
      tell();
      return () => {
        isOwn = false;
        release();
      };
    },
    isTheirs: () => !isOwn && read()?.isRunning === true,
    askToStop: () => send('stop'),
  };
}
