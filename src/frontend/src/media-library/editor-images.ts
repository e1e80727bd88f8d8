import type { Editor } from '@tiptap/core';

/** The address of an image as the text has it: what is on the screen may be a preview. */
export function findImageAddress(editor: Editor, image: HTMLImageElement): string {
  return findImage(editor, image)?.node.attrs.src ?? image.src;
}

export function removeImage(editor: Editor, image: HTMLImageElement): void {
  const found = findImage(editor, image);
  if (!found) return;
  const { position, node } = found;
  editor
    .chain()
    .focus()
    .deleteRange({ from: position, to: position + node.nodeSize })
    .run();
}

/** All but the address stays. */
export function replaceImage(editor: Editor, image: HTMLImageElement, src: string): void {
  const found = findImage(editor, image);
  if (!found) return;
  const { position, node } = found;
  editor.view.dispatch(editor.state.tr.setNodeMarkup(position, undefined, { ...node.attrs, src }));
}

/** Where the text has an image that is seen on the screen; null once it has left the text. */
function findImage({ view, state }: Editor, image: HTMLImageElement) {
  if (!view.dom.contains(image)) return null;
  const near = view.posAtDOM(image, 0);
  for (const position of [near, Math.max(near - 1, 0)]) {
    const node = state.doc.nodeAt(position);
    if (node?.type.name === 'image') return { position, node };
  }
  return null;
}
