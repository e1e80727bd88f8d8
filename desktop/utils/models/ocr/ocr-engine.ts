import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { createWorkQueue } from '#base/files/work-queue.js';
import workerSource from './ocr-worker.cjs?raw';

export type OcrEngine = {
  /** Rejects when the engine cannot be started. */
  started: Promise<unknown>;
  /** One picture after the other. */
  recognize(image: Uint8Array): Promise<Recognized>;
  end(): Promise<unknown>;
};

/** The confidence goes from 0 to 100. */
type Recognized = { text: string; confidence: number };

type Answer = Partial<Recognized> & { error?: string };

const ENDED = 'The text recognition has ended';

const packages = createRequire(import.meta.url);

/** Reads English, from data that came with the application. `onEnd` is called once, also after a failed start. */
export function startOcrEngine({
  langPath = dirname(packages.resolve('@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz')),
  onEnd,
}: {
  langPath?: string;
  onEnd(): void;
}): OcrEngine {
  const thread = new Worker(workerSource, {
    eval: true,
    workerData: { libraryPath: packages.resolve('tesseract.js'), langPath },
    // Its remarks on pictures are for nobody.
    stdout: true,
    stderr: true,
  });
  thread.stdout.resume();
  thread.stderr.resume();
  thread.unref();

  const queue = createWorkQueue();
  let waiting: { resolve(answer: Answer): void; reject(error: Error): void } | null = null;
  let hasEnded = false;
  thread.on('message', (answer: Answer) => waiting?.resolve(answer));
  thread.on('error', (error) => waiting?.reject(error));
  thread.once('exit', () => {
    hasEnded = true;
    waiting?.reject(new Error(ENDED));
    onEnd();
  });

  function ask(send: () => void): Promise<Answer> {
    return queue.run('engine', () => {
      if (hasEnded) throw new Error(ENDED);
      return new Promise((resolve, reject) => {
        waiting = { resolve, reject };
        send();
      });
    });
  }

  return {
    // Its first answer, unasked, says that it is ready.
    started: ask(() => {}),
    async recognize(image) {
      const { text = '', confidence = 0, error } = await ask(() => thread.postMessage(image));
      if (error !== undefined) throw new Error(error);
      return { text, confidence };
    },
    end: () => thread.terminate(),
  };
}
