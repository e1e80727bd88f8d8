import { readFile } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { JsonRecord } from '../../../src/shared/records.js';
import { requireSafe } from '../http/refusal.js';
import { getBoundedImageDimensions } from '../images/image-bounds.js';
import { openImage } from '../images/open-image.js';
import { validateSvg } from '../images/validate-svg.js';
import { writeStorageFile } from '../storage/change-file.js';
import { createStoragePathResolver } from '../storage/storage-paths.js';
import { readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { openWorkspace, orMissing } from './files/workspace.js';
import { describeParameters, text } from './parameters.js';

const MEDIA_TYPES: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
};

/** A provider refuses the whole conversation over an image that is of another type than named, or larger than this. */
const SHOWN_FORMATS: readonly unknown[] = ['png', 'jpeg', 'gif', 'webp'];
const MAX_SHOWN_BYTES = 3_500_000;
const MAX_SHOWN_SIDE = 8000;
/** Models see no more. */
const SHRUNK_SIDE = 1568;

export const imageTools: BuiltInTool[] = [
  {
    name: 'fetch-notebook-image',
    description: "Shows you an image of the user's notebook or of a project.",
    parameters: describeParameters(
      {
        imagePath: text('The path of the image, as the page names it'),
        projectId: text('The project that holds it; the notebook when left out'),
      },
      ['imagePath'],
    ),
    run: showImage,
  },
  {
    name: 'render_svg',
    description:
      'Shows the user a figure that you draw as SVG, such as a diagram or chart. It must be one complete <svg> element without scripts and without anything loaded from outside.',
    parameters: describeParameters(
      {
        svg: text('The complete <svg> element'),
        title: text('A short title'),
        caption: text('What it shows'),
      },
      ['svg'],
    ),
    run: showSvg,
  },
];

async function showImage(args: JsonRecord, call: ToolCall) {
  const imagePath = requireText(args, 'imagePath');
  const projectId = readText(args, 'projectId') ?? 'profile';
  const { resolveStoragePath } = createStoragePathResolver(call);
  const { path } = requireSafe(await resolveStoragePath(projectId, imagePath));
  const bytes = await orMissing(imagePath, readFile(path));
  if (bytes.length === 0) throw new Error('The image file is empty');
  const source = { type: 'base64', ...(await prepareForModel(bytes)) };

  const mimeType = MEDIA_TYPES[extname(path).toLowerCase()] ?? 'image/png';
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
  return Object.defineProperty(result, '_imageForClaude', { value: { type: 'image', source } });
}

/** The image as it is or, where no provider would take it, as a smaller JPEG. Throws for what is no image. */
async function prepareForModel(bytes: Buffer): Promise<{ media_type: string; data: string }> {
  const { width, height } = getBoundedImageDimensions(bytes);
  const image = await openImage(bytes);
  const { format } = await image.metadata();
  const isTaken =
    SHOWN_FORMATS.includes(format) &&
    bytes.length <= MAX_SHOWN_BYTES &&
    Math.max(width, height) <= MAX_SHOWN_SIDE;
  if (isTaken) return { media_type: `image/${format}`, data: bytes.toString('base64') };
  const jpeg = await image
    .autoOrient()
    .resize({ width: SHRUNK_SIDE, height: SHRUNK_SIDE, fit: 'inside', withoutEnlargement: true })
    .jpeg()
    .toBuffer();
  return { media_type: 'image/jpeg', data: jpeg.toString('base64') };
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
  const name = (title ?? 'figure')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 40);
  const fileName = `${name}-${Date.now()}.svg`;
  const filePath = `generated-svgs/${fileName}`;
  await writeStorageFile(locate(filePath), svg);
  return { ...figure, filePath, fileName, projectId };
}
