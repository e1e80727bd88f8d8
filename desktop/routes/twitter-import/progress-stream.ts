import type { Request, Response } from 'express';
import type { TwitterImportProgressEvent } from '#shared/imports/twitter-import.js';
import { startServerSentEvents } from '../../utils/system/http/streams.js';

/** Tells one listener how an import goes on. The last to come takes the place of the one before. */
export function createProgressStream() {
  let listener: ReturnType<typeof startServerSentEvents> | undefined;

  return {
    open(_req: Request, res: Response): void {
      res.set('Connection', 'keep-alive');
      const stream = startServerSentEvents(res);
      listener = stream;
      res.on('close', () => {
        if (listener === stream) listener = undefined;
      });
    },
    emit: (event: TwitterImportProgressEvent) => listener?.write(event),
  };
}
