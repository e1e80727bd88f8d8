import type { EditorView } from '@tiptap/pm/view';
import { readAsDataUrl } from '../../files/read-as-data-url.js';
import type { RichTextFormat, StoreImage } from './rich-text.js';

type Preview = { url: string; stored: Promise<unknown> };

const previews = new Map<string, Preview>();

/** What to show for an image until the server has it. */
export function findPreview(address: string): Preview | undefined {
  return previews.get(address);
}

/**
 * Gives the address for a new image, to be inserted at once: whoever turns to another page meanwhile finds it where it
 * belongs. What cannot be stored stays in a page as part of its text, and leaves a Markdown text, which models read.
 */
export function addImageFile(
  view: EditorView,
  file: File,
  store: StoreImage,
  format: RichTextFormat,
): string {
  const { address, stored } = store(file);
  const url = URL.createObjectURL(file);
  previews.set(address, { url, stored });
  void stored
    .catch(() => (format === 'html' ? readAsDataUrl(file) : null))
    .then((final) => {
      if (final !== address) moveImage(view, address, final);
      URL.revokeObjectURL(url);
      previews.delete(address);
    });
  return address;
}

/** Gives an image another address, or takes it away. */
function moveImage(view: EditorView, from: string, to: string | null): void {
  if (view.isDestroyed) return;
  const { tr } = view.state;
  view.state.doc.descendants((node, position) => {
    if (node.type.name !== 'image' || node.attrs.src !== from) return;
    const place = tr.mapping.map(position);
    if (to === null) tr.delete(place, place + node.nodeSize);
    else tr.setNodeAttribute(place, 'src', to);
  });
  if (tr.docChanged) view.dispatch(tr.setMeta('addToHistory', false));
}
