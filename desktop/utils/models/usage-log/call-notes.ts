import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { createWorkNotes, type WorkNote } from '#base/files/work-notes.js';
import type { TokenCounts } from '#shared/models/usage.js';
import type { CallAccount } from '../model-rounds/model-round.js';
import type { PlayRound } from '../model-rounds/model-rounds.js';
import { createRoundMeter } from '../model-rounds/round-meter.js';
import { isStartedByHand } from './started-by-hand.js';

/** What a call has cost so far, as near as one can tell. */
type CallNote = {
  provider: string;
  model: string;
  startedAtMs: number;
  isByHand: boolean;
  account?: CallAccount | undefined;
  usage: TokenCounts;
};

/** A call is booked when it ends. One that ends with the application is billed as well, and only its note tells of it. */
export function createCallNotes({ getProfileDir, clock }: { getProfileDir: () => string; clock: Clock }) {
  const notes = createWorkNotes<CallNote>({
    getFolder: () => join(getProfileDir(), 'unfinished', 'calls'),
    clock,
  });

  function noteCalls(play: PlayRound): PlayRound {
    return async (provider, request) => {
      // What runs on the user's own machine costs nothing.
      if (typeof provider === 'object') return play(provider, request);
      const { model, account, onSend, onEvent } = request;
      const call = { provider, model, account, startedAtMs: clock.now(), isByHand: isStartedByHand() };
      const meter = createRoundMeter();
      let note: WorkNote<CallNote> | undefined;
      try {
        return await play(provider, {
          ...request,
          onSend(sent) {
            meter.noteSent(sent);
            note ??= notes.begin({ ...call, usage: meter.readUsage() });
            onSend?.(sent);
          },
          ...(onEvent && {
            onEvent(event) {
              meter.noteEvent(event);
              note?.change({ ...call, usage: meter.readUsage() });
              onEvent(event);
            },
          }),
        });
      } finally {
        void note?.end();
      }
    };
  }

  return { noteCalls, takeLeft: notes.takeLeft };
}
