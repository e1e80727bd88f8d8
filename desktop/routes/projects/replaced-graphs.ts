import { randomId } from '#shared/values/random-id.js';

type GraphFile = {
  /** In milliseconds since the epoch. */
  savedAt: number | null;
  /** Counts as the save of a window that nobody here has heard of; null while the file is as it was first found. */
  foreignSave: string | null;
};

/**
 * Notices when something else, such as a service that keeps the files of two computers the same, has replaced the file of a
 * graph. `readSaveTime` answers null where there is none.
 */
export function createReplacedGraphs(readSaveTime: (graphId: string) => Promise<number | null>) {
  const files = new Map<string, GraphFile>();

  return {
    async look(graphId: string): Promise<GraphFile> {
      const savedAt = await readSaveTime(graphId);
      if (savedAt === null) return { savedAt, foreignSave: null };
      const known = files.get(graphId);
      if (known?.savedAt === savedAt) return known;
      const file = { savedAt, foreignSave: known ? randomId(8) : null };
      files.set(graphId, file);
      return file;
    },

    /** Takes what `look` has found just before the save. */
    async noteSave(graphId: string, { foreignSave }: GraphFile): Promise<void> {
      files.set(graphId, { savedAt: await readSaveTime(graphId), foreignSave });
    },
  };
}
