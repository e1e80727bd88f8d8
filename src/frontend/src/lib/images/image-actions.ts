/*
 * Carries out the image actions by way of the desktop bridge: each first checks that the bridge
 * offers its method, then prepares the image and hands it over. Drawings travel as text or as a
 * rendered PNG, other pictures as a path on disk or as base64. Failures of either side end up as
 * thrown errors, so callers need only catch.
 */
import type { ImageActionResult } from '#shared/application/desktop-bridge.js';
import { getDesktopBridge } from '../window/desktop-bridge.js';
import { type ImageRef, imageFileExtension, loadSvgText, suggestImageFileName } from './image-file.js';
import { locateFileOnDisk, readImageAsDataUrl, stripDataUrlPrefix } from './raw-file.js';
import { rasterizeSvg } from './svg-image.js';

// These actions need the desktop. They fail with words for the user.

/** Puts the image on the clipboard; drawings as a PNG. */
export async function copyImage(image: ImageRef): Promise<void> {
  const desktop = getDesktopBridge();
  if (!desktop?.copyImageToClipboard) {
    throw new Error('Clipboard copy is only available in the desktop app');
  }
  // A drawing may exist only as markup without a file, so its pixels are sent; any other image is
  // passed by its absolute path.
  const source = image.isSvg
    ? { dataUrl: await rasterizeSvg(await loadSvgText(image)) }
    : { absPath: await locate(image, 'Nothing to copy') };
  requireSuccess(await desktop.copyImageToClipboard(source), 'Copy failed');
}

/** Asks where to save the image; false when the user has thought better of it. */
export async function saveImage(image: ImageRef, format?: 'svg' | 'png'): Promise<boolean> {
  const desktop = getDesktopBridge();
  if (!desktop?.saveImageAs) throw new Error('Export is only available in the desktop app');
  // `content` is either `text` or `base64`, depending on the branch taken in `readForSaving`.
  const { ext, ...content } = await readForSaving(image, format);
  const defaultName = suggestImageFileName(image, ext);
  const result = await desktop.saveImageAs({ defaultName, ext, ...content });
  // Only a result with an error text throws. One that is not ok but gives no error is returned as
  // false, which is how a cancelled save stays quiet.
  if ('error' in result && result.error) throw new Error(result.error);
  return result.ok;
}

/** Shows the image's file in the file manager of the system. */
export async function revealImage(image: ImageRef): Promise<void> {
  const desktop = getDesktopBridge();
  if (!desktop?.revealPath) throw new Error('Reveal is only available in the desktop app');
  const path = await locate(image, 'No file to reveal');
  requireSuccess(await desktop.revealPath(path), 'Reveal failed');
}

async function readForSaving(image: ImageRef, format: 'svg' | 'png' | undefined) {
  if (image.isSvg) {
    const text = await loadSvgText(image);
    // Only an explicit `svg` keeps the markup; `png` and no format at all both lead to the
    // rendered picture.
    if (format === 'svg') return { ext: 'svg', text };
    return { ext: 'png', base64: stripDataUrlPrefix(await rasterizeSvg(text)) };
  }
  const { filePath, projectId } = image;
  if (!filePath || !projectId) throw new Error('Nothing to export');
  const base64 = stripDataUrlPrefix(await readImageAsDataUrl(filePath, projectId));
  return { ext: imageFileExtension(image), base64 };
}

function locate({ filePath, projectId }: ImageRef, missing: string): Promise<string> {
  // Both parts are needed, as the path is looked up within its project.
  if (!filePath || !projectId) throw new Error(missing);
  return locateFileOnDisk(filePath, projectId);
}

function requireSuccess(result: ImageActionResult, fallback: string): void {
  if (!result.ok) throw new Error(('error' in result && result.error) || fallback);
}
