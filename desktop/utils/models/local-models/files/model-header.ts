import { stat } from 'node:fs/promises';
import { toFileVersion } from '#base/files/file-version.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { readHeader } from './gguf-header.js';

export type ModelHeader = { architecture: string; name: string; parameterCount: number | null };

const UNITS: Readonly<Record<string, number>> = { M: 1e6, B: 1e9, T: 1e12 };
/** Behind what a model is called, there are only its words and its numbers. */
const MAX_BYTES = 1024 * 1024;

/** Reads what model files say of themselves, each once. */
export function createHeaderReader() {
  const known = new Map<string, { version: string; header: Promise<ModelHeader> }>();

  return async (path: string): Promise<ModelHeader> => {
    const version = toFileVersion(await stat(path));
    const entry = known.get(path);
    if (entry?.version === version) return entry.header;
    const header = describeModel(path);
    known.set(path, { version, header });
    return header;
  };
}

/** Empty texts for what the file does not tell. */
async function describeModel(path: string): Promise<ModelHeader> {
  const general: JsonRecord = {};
  try {
    for await (const { key, value } of readHeader(path, { maxBytes: MAX_BYTES })) {
      if (key.startsWith('general.')) general[key.slice('general.'.length)] = value;
      else if (key.startsWith('tokenizer.')) break;
    }
  } catch {
    // A damaged header is told when the model is loaded; until then its file can be listed, and deleted.
  }
  return {
    architecture: textOf(general.architecture),
    name: textOf(general.name),
    parameterCount: Number(general.parameter_count) || parseSizeLabel(textOf(general.size_label)),
  };
}

/** Such as "135M" or "9B". */
function parseSizeLabel(label: string): number | null {
  const [, count, unit] = /^(\d+(?:\.\d+)?)([MBT])$/.exec(label) ?? [];
  return (count && unit && Number(count) * UNITS[unit]!) || null;
}
