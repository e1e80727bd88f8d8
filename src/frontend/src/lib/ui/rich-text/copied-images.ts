import { DOMSerializer } from '@tiptap/pm/model';
import type { EditorView } from '@tiptap/pm/view';
import { PAPER_WIDTH, writeForOthers } from '../../markdown/for-other-programs.js';
import { withPageKey } from '../../server/page-key.js';
import { nameInProfile } from '../../window/window-profile.js';
import { findPreview } from './new-images.js';

/** A page of paper shows no more than this. */
const MAX_WIDTH = 2000;

/**
 * Writes what is copied or dragged. The user's own images go along in it, since no other program could load them, and
 * in a format that all of them know.
 */
export function createCopySerializer({ dom, state: { schema } }: EditorView): DOMSerializer {
  const nodes = DOMSerializer.nodesFromSchema(schema);
  const image: typeof nodes.image = (node) => {
    const { src, alt, title } = node.attrs;
    const source = findPreview(src)?.url ?? withPageKey(src);
    const shown = [...dom.querySelectorAll('img')].find((image) => image.getAttribute('src') === source);
    const drawn = src.startsWith('/api/') && shown && drawImage(shown, src);
    if (!drawn) return nodes.image!(node);
    return [
      'img',
      {
        src: drawn,
        alt,
        title,
        width: Math.min(shown.width, PAPER_WIDTH),
        'data-stored': nameInProfile(src),
      },
    ];
  };
  const serializer = new DOMSerializer({ ...nodes, image }, DOMSerializer.marksFromSchema(schema));
  const write = serializer.serializeFragment.bind(serializer);
  serializer.serializeFragment = (fragment, options, target) => {
    const written = write(fragment, options, target);
    // What stands within a node is written into a target, and goes through here again with the whole.
    if (!target) writeForOthers(written as DocumentFragment);
    return written;
  };
  return serializer;
}

/** Within the same profile, a copied image is the one that is stored already. */
export function restoreStoredImages(body: HTMLElement): void {
  const profile = nameInProfile('');
  for (const image of body.querySelectorAll<HTMLImageElement>('img[data-stored]')) {
    const { stored = '' } = image.dataset;
    if (!stored.startsWith(profile)) continue;
    image.setAttribute('src', stored.slice(profile.length));
    image.removeAttribute('width');
  }
}

function drawImage(image: HTMLImageElement, address: string): string | null {
  const { naturalWidth, naturalHeight } = image;
  if (naturalWidth === 0) return null;
  const fitting = MAX_WIDTH / naturalWidth;
  const scale = /\.svg\b/i.test(address) ? fitting : Math.min(1, fitting);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(naturalWidth * scale);
  canvas.height = Math.round(naturalHeight * scale);
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
  try {
    // Only photos are so large that it matters, and they have no transparent parts.
    return canvas.toDataURL(/\.jpe?g\b/i.test(address) ? 'image/jpeg' : 'image/png');
  } catch {
    // No page may read a drawing that holds HTML. The text around it can be copied all the same.
    return null;
  }
}
