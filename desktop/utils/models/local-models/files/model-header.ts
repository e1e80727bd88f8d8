import { stat } from 'node:fs/promises';
import { type JsonRecord, recordOf, textOf } from '../../../../../src/shared/unknown-values.js';

export type ModelHeader = { architecture: string; name: string; parameterCount: number | null };

const UNITS: Readonly<Record<string, number>> = { M: 1e6, B: 1e9, T: 1e12 };

/** Reads what model files say of themselves. Each is read once: the word list in the header takes a good while. */
export function createHeaderReader() {
  const known = new Map<string, { version: string; header: Promise<ModelHeader> }>();

  return async (path: string): Promise<ModelHeader> => {
    const { size, mtimeMs } = await stat(path);
    const version = `${size} ${mtimeMs}`;
    const entry = known.get(path);
    if (entry?.version === version) return entry.header;
    const header = readHeader(path);
    known.set(path, { version, header });
    return header;
  };
}

/** Empty texts for what the file does not tell. */
async function readHeader(path: string): Promise<ModelHeader> {
  const { readGgufFileInfo } = await import('node-llama-cpp');
  const options = { readTensorInfo: false, spliceSplitFiles: false, logWarnings: false };
  // A damaged header is told when the model is loaded; until then its file can be listed, and deleted.
  const general = await readGgufFileInfo(path, { ...options, sourceType: 'filesystem' }).then(
    ({ metadata }) => recordOf(metadata.general),
    () => ({}) as JsonRecord,
  );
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
