/*
 * Collects the files that nodes point to without carrying their content, and puts their number and
 * kind into one sentence.
 */
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { countOf } from '#shared/texts/count-of.js';
import { PICTURE_NAME } from '#shared/values/picture-type.js';
import { textOf } from '#shared/values/unknown-values.js';
import { findGeneratedImage } from '../nodes/images/generation/image-gen-data.js';

/** Says which files an exported graph only names; empty when it has all that it shows. */
export function describeLeftFiles(nodes: readonly CanvasNode[]): string {
  // Keyed by project and path: a file shown by two nodes counts once, equal paths in two projects
  // count twice.
  const paths = new Map<string, string>();
  for (const { data } of nodes) {
    const file = findGeneratedImage(data);
    const isCarried = textOf(data.content) || textOf(data.svg);
    if (file && !isCarried) paths.set(`${file.projectId}/${file.filePath}`, file.filePath);
  }
  if (paths.size === 0) return '';
  // One name that is not a picture's makes them all files.
  const kind = [...paths.values()].every((path) => PICTURE_NAME.test(path)) ? 'picture' : 'file';
  const [stays, them] = paths.size === 1 ? ['stays', 'it'] : ['stay', 'them'];
  return `${countOf(paths.size, kind)} ${stays} in this profile; a backup takes ${them} along.`;
}
