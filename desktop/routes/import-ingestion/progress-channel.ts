import type { Request, Response } from 'express';
import type { ImportProgressEvent } from '#shared/imports/chat-imports.js';
import { startServerSentEvents } from '../../utils/system/http/streams.js';

export type ProgressChannel = ReturnType<typeof createProgressChannel>;

/** Tells one receiver how an import goes on. The last to connect takes the place of the one before. */
export function createProgressChannel() {
  let receiver: ReturnType<typeof startServerSentEvents> | undefined;

  function open(_req: Request, res: Response): void {
    res.set({
      Connection: 'keep-alive',
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Allow-Headers': 'Cache-Control',
    });
    const stream = startServerSentEvents(res);
    receiver = stream;
    res.write('data: {"connected": true}\n\n');
    res.on('close', () => {
      if (receiver === stream) receiver = undefined;
    });
  }

  function send(event: ImportProgressEvent): void {
    receiver?.write(event);
  }

  return { open, send };
}
