import { createRequire } from 'node:module';
import { runInWorker } from '#base/processes/run-in-worker.js';
import workerSource from './article-worker.cjs?raw';
import { CONSENT_NOTICE } from './find-article.js';

const TIME_LIMIT = { ms: 5000, message: 'The page takes too long to read' };
const MAX_MEMORY_MB = 512;

/** The article of a page as browsers' reading views show it, in HTML. Empty when they would show none. */
export async function extractArticle(html: string): Promise<string> {
  const { resolve } = createRequire(import.meta.url);
  try {
    const article = await runInWorker(workerSource, {
      input: {
        html,
        consentNotice: CONSENT_NOTICE,
        readabilityPath: resolve('@mozilla/readability'),
        domPath: resolve('linkedom'),
      },
      timeLimit: TIME_LIMIT,
      maxMemoryMb: MAX_MEMORY_MB,
    });
    return String(article);
  } catch {
    // Pages may be made to break their readers, and can be read without this one.
    return '';
  }
}
