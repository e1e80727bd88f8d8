import type { RuntimeModel, RuntimeSession } from './runtime-types.js';

/** Gives the session's memory back whatever happens: the next ones would find none. */
export async function withSession<T>(
  model: RuntimeModel,
  options: Parameters<RuntimeModel['openSession']>[0],
  task: (session: RuntimeSession) => Promise<T>,
): Promise<T> {
  const session = await model.openSession(options);
  try {
    return await task(session);
  } finally {
    // What could not be freed goes with the model; the answer is there all the same.
    await session.close().catch(() => {});
  }
}
