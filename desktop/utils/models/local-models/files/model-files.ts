/*
 * Lists the models in the folder and deletes them from it. `list` sorts the names, gathers the
 * files of a split model under their common base, and has `describe` turn each group or single
 * file into one entry from the file sizes, the header and the presence of a projector. `remove`
 * finds the files to delete by the same part names. Nothing is remembered between calls but the
 * headers.
 */
import { access, mkdir, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { rm } from '#base/files/rename-and-remove.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { DownloadedModel } from '../local-inference-types.js';
import { createHeaderReader } from './model-header.js';
import { isModelFile, isSameModel, parsePart, projectorOf } from './model-names.js';

const MEBIBYTE = 1024 ** 2;
const FIRST_PART = '00001';

/** The folder of downloaded models, one for all profiles. */
export function createModelFiles({ modelsDir, debugLog }: { modelsDir: string; debugLog: DebugLog }) {
  const readHeader = createHeaderReader();

  /** Models of several files first. What cannot be read is left out. */
  async function list(loadedFilename?: string): Promise<DownloadedModel[]> {
    await mkdir(modelsDir, { recursive: true });
    // Sorting puts the parts of a model in order, since their numbers are padded to five digits.
    const names = (await readdir(modelsDir)).filter(isModelFile).sort();
    const groups = new Map<string, string[]>();
    for (const name of names) {
      const part = parsePart(name);
      if (part) groups.set(part.base, [...(groups.get(part.base) ?? []), name]);
    }
    const splitModels = [...groups].map(([base, parts]) => {
      // The first part stands for the whole model: its name becomes `filename`, and its header is
      // the one read. Where it is absent, the lowest part present takes its place.
      const primary = parts.find((name) => parsePart(name)?.part === FIRST_PART) ?? parts[0]!;
      // Takes off the prefix of downloaded files, for use where the header has no name:
      // `hf_acme_owl-7B` becomes `owl-7B`.
      return describe(primary, parts, base.replace(/^hf_[^_]*_/, ''), { splitFiles: parts });
    });
    const singleModels = names
      .filter((name) => !parsePart(name))
      .map((name) => describe(name, [name], name.replace(/\.gguf$/i, '')));
    const models = await Promise.all([...splitModels, ...singleModels]);
    return models
      .filter((model) => model !== null)
      .map((model) => ({ ...model, isLoaded: model.filename === loadedFilename }));
  }

  async function describe(
    filename: string,
    parts: string[],
    defaultName: string,
    split?: { splitFiles: string[] },
  ): Promise<DownloadedModel | null> {
    try {
      const files = await Promise.all(parts.map((name) => stat(join(modelsDir, name))));
      const header = await readHeader(join(modelsDir, filename));
      const vision = await access(join(modelsDir, projectorOf(filename))).then(
        () => true,
        () => false,
      );
      return {
        filename,
        ...split,
        splitParts: parts.length,
        sizeMB: Math.round(files.reduce((sum, { size }) => sum + size, 0) / MEBIBYTE),
        architecture: header.architecture || 'unknown',
        name: header.name || defaultName,
        parameterCount: header.parameterCount,
        isLoaded: false,
        vision,
      };
    } catch (error) {
      debugLog(`[local-inference] Error scanning model ${filename}: ${errorMessage(error)}`);
      return null;
    }
  }

  /** With all its parts. The projector stays: it fits when the model is downloaded again. */
  async function remove(filename: string): Promise<void> {
    // Without the folder, `readdir` would throw; this way, removing a model before any was stored
    // does nothing.
    await mkdir(modelsDir, { recursive: true });
    const files = (await readdir(modelsDir)).filter((name) => isSameModel(name, filename));
    for (const name of files) await rm(join(modelsDir, name), { force: true });
  }

  return { list, remove };
}
