import { errorMessage } from '#shared/values/unknown-values.js';

/**
 * Notes in the log of a job what goes wrong anywhere in the server while it runs, since that may be its own doing. Whether
 * the job has failed is told by its end alone. Answers what ends it.
 */
export function logStrayErrors(log: (message: string) => void): () => void {
  const events = ['uncaughtException', 'unhandledRejection'] as const;
  const listeners = events.map((event) => {
    const listener = (error: unknown) => {
      const details = error instanceof Error && error.stack ? error.stack : errorMessage(error);
      log(`💥 ${event} during job: ${details}`);
    };
    process.on(event, listener);
    return () => process.off(event, listener);
  });
  return () => {
    for (const stop of listeners) stop();
  };
}
