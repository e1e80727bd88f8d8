import { existsSync } from 'node:fs';
import { symlink } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { startEngine } from '../utils/models/local-models/engine/process/start-engine.js';

const FILE = 'SmolLM2-135M-Instruct.Q4_1.gguf';

/** Too large for the project, so it lies beside it. */
const folder = process.env.KESTRELBAY_TEST_MODELS ?? resolve(import.meta.dirname, '../../../shared/models');

export const hasSmallModel = existsSync(join(folder, FILE));
if (!hasSmallModel) console.warn(`Tests with a real language model are left out: there is no ${FILE}`);

/** Has a models folder hold a real, very small language model: it writes plain sentences, and cannot reason. */
export async function linkSmallModel(modelsDir: string, name = 'small.gguf'): Promise<void> {
  await symlink(join(folder, FILE), join(modelsDir, name));
}

/** Several threads wait for each other at every step, on a busy machine for minutes. */
export const startOnOneThread: typeof startEngine = (options) => startEngine({ ...options, maxThreads: 1 });
