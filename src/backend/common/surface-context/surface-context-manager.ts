import { readFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { isMissing } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { createWorkQueue, fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { createSurfaceContextBuilder, type SurfaceMemory } from './build-surface-context.js';
import { type ContextTextOptions, getMemoryAge, renderContext } from './context-text.js';
import { isSurfaceContext, type SurfaceContext, type SurfaceContextOptions } from './surface-context.js';

type ManagerOptions = {
  surfaceContextPath?: string;
  /** For how long a context is answered unchanged, in milliseconds. */
  updateInterval?: number;
  /** From this age on it is built anew. */
  forceRefreshInterval?: number;
  clock?: Clock;
};

const UPDATE_INTERVAL = 5 * 60 * 1000;
const FORCE_REFRESH_INTERVAL = 30 * 60 * 1000;

/** Keeps a compact picture of the user at hand, for the prompts of models. */
export class SurfaceContextManager {
  readonly surfaceContextPath: string;
  readonly #updateInterval: number;
  readonly #forceRefreshInterval: number;
  readonly #clock: Clock;
  readonly #builder;
  /** A request that comes during a build waits for it, and mostly gets its result. */
  readonly #requests = createWorkQueue();
  #context: SurfaceContext | undefined;
  #lastUpdate = 0;

  constructor(memory: SurfaceMemory, options: ManagerOptions = {}) {
    const { surfaceContextPath, updateInterval, forceRefreshInterval, clock = systemClock } = options;
    // In the profile's own folder, beside its memories: another person's picture must never be taken over.
    this.surfaceContextPath =
      surfaceContextPath || join(dirname(memory.baseMemoryPath), 'surface-context.json');
    this.#updateInterval = updateInterval || UPDATE_INTERVAL;
    this.#forceRefreshInterval = forceRefreshInterval || FORCE_REFRESH_INTERVAL;
    this.#clock = clock;
    this.#builder = createSurfaceContextBuilder({ memory, clock });
  }

  getSurfaceContext(forceRefresh = false, options: SurfaceContextOptions = {}): Promise<SurfaceContext> {
    return this.#requests.run('context', async () => {
      const nowMs = this.#clock.now();
      // The difference without its sign: after the clock was set back, an old picture would else count as new for as
      // long.
      const age = Math.abs(nowMs - this.#lastUpdate);
      const isForOneGraph = Boolean(options.excludeCurrentGraph);
      const known = forceRefresh || isForOneGraph ? undefined : this.#context;
      if (known && age < this.#updateInterval) return known;

      if (known && age <= this.#forceRefreshInterval) {
        console.error('[SurfaceContextManager] Performing incremental context update');
        this.#context = await this.#builder.updateExistingSurfaceContext(known, options);
      } else {
        console.error('[SurfaceContextManager] Performing full context refresh');
        this.#context = await this.#builder.buildFreshSurfaceContext(options);
      }
      this.#lastUpdate = nowMs;
      const context = this.#context;
      if (!isForOneGraph) await this.saveSurfaceContextToDisk();
      return context;
    });
  }

  refresh(): Promise<SurfaceContext> {
    return this.getSurfaceContext(true);
  }

  /** The context as text, in sections. */
  async getContextString(options: ContextTextOptions = {}): Promise<string> {
    return renderContext(await this.getSurfaceContext(), options, this.#clock.now());
  }

  /** Takes over what was saved before a restart, unless it is too old. */
  async loadSurfaceContextFromDisk(): Promise<SurfaceContext | null> {
    try {
      const saved: unknown = parseJson(await readFile(this.surfaceContextPath, 'utf8'));
      const savedAt = readSaveTime(saved);
      if (Math.abs(this.#clock.now() - savedAt) >= this.#forceRefreshInterval) return null;
      if (!isSurfaceContext(saved)) throw new TypeError('The file holds something else');
      this.#context = saved;
      this.#lastUpdate = savedAt;
      return saved;
    } catch (error) {
      if (isMissing(error)) return null;
      // The parser's own message would quote the text, and no log may hold what the user wrote.
      const reason = error instanceof SyntaxError ? 'not valid JSON' : error;
      console.warn('[SurfaceContextManager] Failed to load surface context from disk:', reason);
      return null;
    }
  }

  async saveSurfaceContextToDisk(): Promise<void> {
    if (!this.#context) return;
    const text = JSON.stringify(this.#context, null, 2);
    const path = resolve(this.surfaceContextPath);
    try {
      await fileQueue.run(path, () => writeFileAtomic(path, text));
    } catch (error) {
      // The file is only needed after a restart, and the context can be built anew then.
      console.warn('[SurfaceContextManager] Failed to save surface context to disk:', error);
    }
  }

  clearCache(): void {
    this.#context = undefined;
    this.#lastUpdate = 0;
  }

  /** How long ago that was, such as "3h ago". */
  getMemoryAge(timestamp: string): string {
    return getMemoryAge(timestamp, this.#clock.now());
  }
}

/** In milliseconds; a file that tells no time counts as very old. */
function readSaveTime(saved: unknown): number {
  const metadata = isRecord(saved) ? saved.metadata : undefined;
  const lastUpdated = isRecord(metadata) ? metadata.lastUpdated : undefined;
  return typeof lastUpdated === 'string' ? Date.parse(lastUpdated) || 0 : 0;
}
