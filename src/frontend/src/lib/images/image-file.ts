import { withoutMarks } from '#shared/texts/same-name.js';
import { getDesktopBridge } from '../window/desktop-bridge.js';
import { readWorkspaceText } from './raw-file.js';

/** An image that a node shows: a file in a workspace, or SVG markup of its own. */
export type ImageRef = {
  isSvg?: boolean;
  svg?: string;
  filePath?: string;
  projectId?: string;
  fileName?: string;
  title?: string;
};

/** Whether images can be copied and saved, which only the desktop can do. */
export function hasDesktopImageActions(): boolean {
  const desktop = getDesktopBridge();
  return Boolean(desktop?.copyImageToClipboard && desktop.saveImageAs);
}

export function canUseImageActions({ filePath, projectId }: ImageRef): boolean {
  return Boolean(filePath && projectId) && hasDesktopImageActions();
}

export async function loadSvgText({ svg, filePath, projectId }: ImageRef): Promise<string> {
  if (svg) return svg;
  if (!filePath || !projectId) throw new Error('No SVG available');
  return readWorkspaceText(filePath, projectId);
}

/** The ending of the image's file name, or "png" where it has none. */
export function imageFileExtension({ fileName, filePath }: ImageRef): string {
  const ending = /\.([a-z0-9]{1,5})$/i.exec(fileName || filePath || '')?.[1];
  return ending?.toLowerCase() ?? 'png';
}

/** What a save dialog proposes. */
export function suggestImageFileName({ fileName = '', title = '' }: ImageRef, extension: string): string {
  const name = fileName.replace(/\.[^.]*$/, '') || toFileName(title) || 'image';
  return `${name}.${extension}`;
}

function toFileName(title: string): string {
  return withoutMarks(title).replace(/\s+/g, '-').toLowerCase();
}
