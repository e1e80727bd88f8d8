import { systemClock } from '#base/clock/clock.js';
import { createThreadBriefs } from './briefs/thread-briefs.js';
import { createBundleBuilder } from './bundle/build-bundle.js';
import { createTurnCapture } from './capture/turn-capture.js';
import { createMemoryInjector } from './injection/inject-memory-context.js';
import { createObservabilityRouter } from './observability-router.js';
import type { MemoryPipelineContext } from './pipeline-context.js';
import { nameAllTurns } from './turns-of-canvas.js';

export { pickBundleTokenBudget } from './injection/fit-to-budget.js';

/** Leaves the start of the application to the window. */
const WARM_UP_DELAY_MS = 3000;
const NAMING_DELAY_MS = 10_000;

/** Gives chat requests their memory, and memory what became of them. One for each start of the server. */
export function createMemoryPipeline(context: MemoryPipelineContext) {
  const { debugLog, memoryManager } = context;
  const services = { ...context, clock: context.clock ?? systemClock };
  const threads = createThreadBriefs(services);
  const buildContextBundle = createBundleBuilder({ ...services, ...threads });
  // The first search reads all vectors and loads the model, for which no chat should have to wait. Without a model the
  // chats' own searches fail as well, and say so.
  services.clock.after(WARM_UP_DELAY_MS, () => void memoryManager.vectorSearch('warm up', 1).catch(() => {}));
  services.clock.after(NAMING_DELAY_MS, () => {
    nameAllTurns(memoryManager).catch(() =>
      debugLog('[Memory] what early versions have kept has no ids yet'),
    );
  });
  debugLog('[Memory] context-bundle module loaded');

  return {
    threadBriefs: threads.threadBriefs,
    threadLastActivity: threads.threadLastActivity,
    buildContextBundle,
    saveConversationTurn: createTurnCapture(services),
    trackThreadActivity: threads.trackThreadActivity,
    ...createMemoryInjector({ ...services, ...threads, buildContextBundle }),
    observabilityRouter: createObservabilityRouter({ ...services, ...threads, buildContextBundle }),
    cleanup: threads.cleanup,
  };
}
