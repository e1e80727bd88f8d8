import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { PICTURE_PROVIDERS } from '#shared/models/pictures.js';
import { findPictureType } from '#shared/values/picture-type.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { hasApiKey } from '../../models/providers/provider-keys.js';
import { redactPIIText } from '../../models/redaction/redact-pii.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import { requireSafe } from '../../system/http/refusal.js';
import { preparePictureForModel } from '../../system/images/picture-for-model.js';
import { validateSvg } from '../../system/images/validate-svg.js';
import { writeStorageFile } from '../../system/storage/change-file.js';
import { createStoragePathResolver } from '../../system/storage/storage-paths.js';
import { readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { openWorkspace, orMissing } from './files/workspace.js';
import { choice, describeParameters, text } from './parameters.js';

const SIZES = new Set(Object.values(PICTURE_PROVIDERS).flatMap(({ sizes = [] }) => sizes));

export const imageTools: BuiltInTool[] = [
  {
    name: 'fetch-notebook-image',
    description: "Shows you an image of the user's notebook or of a project.",
    parameters: describeParameters(
      {
        imagePath: text('As the page names it'),
        projectId: text('If a project holds it'),
      },
      ['imagePath'],
    ),
    source: 'a picture',
    needsYes: false,
    run: showImage,
  },
  {
    name: 'render_svg',
    description:
      'Shows the user a diagram or chart that you draw: one <svg> element, without scripts or anything from outside.',
    parameters: describeParameters(
      {
        svg: text(),
        title: text(),
        caption: text(),
      },
      ['svg'],
    ),
    needsYes: false,
    run: showSvg,
  },
  {
    name: 'generate_image',
    description:
      'Has an image model draw a picture and shows it to the user. It costs them money: only when they want a picture, and never for charts or diagrams.',
    parameters: describeParameters(
      {
        prompt: text('With the style'),
        provider: choice(Object.keys(PICTURE_PROVIDERS), 'If the user names one'),
        size: choice([...SIZES], 'Some providers draw only squares'),
      },
      ['prompt'],
    ),
    hasWork: (call) => findPainter(call) !== undefined,
    needsYes: false,
    run: generateImage,
  },
];

async function showImage(args: JsonRecord, call: ToolCall) {
  const imagePath = requireText(args, 'imagePath');
  const projectId = readText(args, 'projectId') ?? 'profile';
  const { resolveStoragePath } = createStoragePathResolver(call);
  const { path } = requireSafe(await resolveStoragePath(projectId, imagePath));
  const bytes = await orMissing(imagePath, readFile(path));
  if (bytes.length === 0) throw new Error('The image file is empty');
  const picture = await preparePictureForModel(bytes);

  const mimeType = findPictureType(bytes);
  const sizeMB = Number((bytes.length / 1024 / 1024).toFixed(2));
  const address = new URLSearchParams({ filePath: imagePath, projectId });
  const result = {
    success: true,
    imagePath,
    mimeType,
    sizeBytes: bytes.length,
    sizeMB,
    message: `${basename(path)} is shown to you (${sizeMB} MB)`,
    previewUrl: `/api/fs/raw?${address}`,
  };
  // Hidden, so that no record or event that is made of the result carries the picture along.
  return Object.defineProperty(result, '_imageForClaude', { value: picture });
}

/** The first provider that draws and has a key. */
function findPainter({ settingsManager }: Pick<ToolCall, 'settingsManager'>): string | undefined {
  const settings = settingsManager.getSettings();
  return Object.keys(PICTURE_PROVIDERS).find((id) => hasApiKey(PICTURE_PROVIDERS[id]!.account, settings));
}

async function generateImage(args: JsonRecord, call: ToolCall) {
  const response = await apiFetch('/api/image-gen/generate', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      prompt: requireText(args, 'prompt'),
      provider: readText(args, 'provider') ?? findPainter(call),
      size: readText(args, 'size') ?? '1024x1024',
      projectId: call.currentProjectId,
    }),
  });
  const answer = recordOf(await response.json());
  if (!response.ok) {
    const [error, details] = [textOf(answer.error), textOf(answer.details)];
    // Most errors tell the reason already.
    throw new Error(error.includes(details) ? error : `${error}: ${details}`);
  }
  const { filePath, projectId, fileName, fileSize, dimensions, provider, model, notice } = answer;
  return { success: true, filePath, fileName, fileSize, dimensions, provider, model, projectId, notice };
}

async function showSvg(args: JsonRecord, call: ToolCall) {
  const check = validateSvg(args.svg);
  if (!check.ok) return { success: false, error: check.error };
  const { svg } = check;
  const title = readText(args, 'title');
  const figure = { success: true, svg, title, caption: readText(args, 'caption') };
  // Outside of projects there is no place to keep it, but it shows all the same.
  if (!call.currentProjectId) return figure;

  const { projectId, locate } = await openWorkspace(args, call);
  // Models read the name, where a masked address would stand in the open.
  const { redactPII } = call.settingsManager.getSettings();
  const name = ((redactPII ? redactPIIText(title) : title) ?? 'figure')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '-')
    .slice(0, 40);
  const fileName = `${name}-${Date.now()}.svg`;
  const filePath = `generated-svgs/${fileName}`;
  await writeStorageFile(locate(filePath), svg);
  return { ...figure, filePath, fileName, projectId };
}
