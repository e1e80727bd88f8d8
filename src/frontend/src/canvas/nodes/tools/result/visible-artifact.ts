import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord } from '#shared/values/unknown-values.js';

type GeneratedImage = { filePath: string; projectId?: unknown; fileName?: unknown; dimensions?: unknown };
type FinishedCall = { name: string; result: unknown };

const IMAGE_FILE = /\.(png|jpe?g|gif|webp|svg)$/i;

/** The picture that a tool has made, if its result tells of one. */
export function generatedImageOf(toolResult: unknown): GeneratedImage | null {
  const result = parseMaybeJson(toolResult);
  if (!isRecord(result)) return null;
  const { filePath, projectId, fileName, dimensions } = result;
  const isImage = typeof filePath === 'string' && IMAGE_FILE.test(filePath);
  return isImage ? { filePath, projectId, fileName, dimensions } : null;
}

/** The page that a call has written, if its result tells of one. */
function findWrittenHtml(toolName: string, toolResult: unknown): string | null {
  if (toolName !== 'write_file_content') return null;
  const result = parseMaybeJson(toolResult);
  if (!isRecord(result) || result.success !== true) return null;
  const { filePath } = result;
  return typeof filePath === 'string' && /\.x?html?$/i.test(filePath) ? filePath : null;
}

/** Whether a call has made something to look at, so that it is shown apart from the other calls of its turn. */
export function hasVisibleArtifact({ name, result }: FinishedCall): boolean {
  if (name === 'generate_image') return generatedImageOf(result) !== null;
  return findWrittenHtml(name, result) !== null;
}
