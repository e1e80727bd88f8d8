import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { projectorOf, toFileName } from '../local-models/files/model-names.js';
import type { ModelPaths } from './vision-sidecar-types.js';

/** Which models can see, by the projectors that lie beside them. */
export function createModelPairs(modelsDir: string) {
  /** When the folder was last changed before a start failed, by both paths. */
  const failures = new Map<string, number>();

  function resolveModelPaths(filename: string): ModelPaths | null {
    const name = toFileName(filename);
    const modelPath = join(modelsDir, name);
    if (!name || !existsSync(modelPath)) return null;
    const own = [projectorOf(name), `${name.replace(/\.gguf$/i, '')}.mmproj.gguf`];
    const projector = own.find((file) => existsSync(join(modelsDir, file))) ?? findOnlyProjector();
    return projector ? { modelPath, mmprojPath: join(modelsDir, projector) } : null;
  }

  /** People also download projectors by hand, and leave them the names that they come with. */
  function findOnlyProjector(): string | undefined {
    const projectors = readdirSync(modelsDir).filter((file) => /mmproj.*\.gguf$/i.test(file));
    return projectors.length === 1 ? projectors[0] : undefined;
  }

  const readChangeTime = () => statSync(modelsDir).mtimeMs;

  return {
    resolveModelPaths,

    isVisionModel(filename: string): boolean {
      const paths = resolveModelPaths(filename);
      return paths !== null && failures.get(toKey(paths)) !== readChangeTime();
    },

    /**
     * The only projector of the folder may belong to another model. Without this, each turn with a picture would unload
     * the model that answers, only to fail again.
     */
    noteFailure(paths: ModelPaths): void {
      failures.set(toKey(paths), readChangeTime());
    },
  };
}

function toKey({ modelPath, mmprojPath }: ModelPaths): string {
  return JSON.stringify([modelPath, mmprojPath]);
}
