import { getJson } from '#lib/server/api.js';
import { answers } from '#lib/server/use-answer.js';
import type { SourceFile, SourceFiles } from '#shared/memory/memory-sources.js';
import { filesPathOf, type SourceRay } from './memory-source.js';

/** Scene and list ask for the same files, which takes the server a while where there are thousands. */
const FRESH_FOR_MS = 60_000;

/** Newest first. */
export async function loadFiles(ray: SourceRay): Promise<SourceFile[]> {
  const path = filesPathOf(ray);
  const { files } = await answers.fetchQuery({
    queryKey: [path],
    queryFn: () => getJson<SourceFiles>(path),
    staleTime: FRESH_FOR_MS,
  });
  return files;
}
