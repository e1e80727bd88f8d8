import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { StoreCore } from '../store-core.js';

type Steps = Record<string, () => Promise<void>>;

/** Has each of these steps done once for a store: they look at all its memories, which would burden every start. */
export function doOnce(core: StoreCore, steps: Steps): Steps {
  const file = createJsonFile<string[]>({
    path: join(core.basePath, 'upgrades.json'),
    parse: (value) => listOf(value).map(String),
    empty: () => [],
  });
  const once = Object.entries(steps).map(([name, step]) => {
    const doStep = async () => {
      if ((await file.read()).includes(name)) return;
      await step();
      // The next start does it again, with what could not be read now.
      if (!core.hasUnreadable()) await file.update((done) => [...done, name]);
    };
    return [name, doStep] as const;
  });
  return Object.fromEntries(once);
}
