import { DOMParser as DocumentParser, Fragment, type Schema, Slice } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import type { EditorProps, EditorView } from '@tiptap/pm/view';
import { markdownToHtml } from '../../markdown/markdown-to-html.js';
import { addImageFile } from './new-images.js';
import type { RichTextFormat, StoreImage } from './rich-text.js';
import { restoreWordLists } from './word-lists.js';

/** With less text than this, copied HTML is an image with its caption. */
const CAPTION_LENGTH = 10;

type PasteOptions = { format: RichTextFormat; getStoreImage: () => StoreImage | undefined };

/** What becomes of texts, images and pages that come from the clipboard or are dropped. */
export function createPasteProps({ format, getStoreImage }: PasteOptions): EditorProps {
  function insertImage(view: EditorView, data: DataTransfer | null): boolean {
    const store = getStoreImage();
    const file = [...(data?.files ?? [])].find(({ type }) => type.startsWith('image/'));
    // Office programs add a picture of the text that was copied.
    if (!store || !file || readText(data!.getData('text/html')).length > CAPTION_LENGTH) return false;
    const image = view.state.schema.nodes.image!.create({ src: addImageFile(view, file, store, format) });
    view.dispatch(view.state.tr.replaceSelectionWith(image).scrollIntoView());
    return true;
  }

  return {
    handlePaste: (view, event) => insertImage(view, event.clipboardData),

    handleDrop(view, event, _slice, isMoved) {
      if (isMoved) return false;
      const place = view.posAtCoords({ left: event.clientX, top: event.clientY });
      if (place) {
        const cursor = TextSelection.near(view.state.doc.resolve(place.pos));
        view.dispatch(view.state.tr.setSelection(cursor));
      }
      return insertImage(view, event.dataTransfer);
    },

    transformPastedHTML(html, view) {
      if (!/mso-list|data:image/i.test(html)) return html;
      const { body } = new DOMParser().parseFromString(html, 'text/html');
      restoreWordLists(body);
      const store = getStoreImage();
      for (const image of store ? body.querySelectorAll<HTMLImageElement>('img[src^="data:image/" i]') : []) {
        const file = readDataUrl(image.src);
        if (file) image.setAttribute('src', addImageFile(view, file, store!, format));
      }
      return body.innerHTML;
    },

    clipboardTextParser(text, _context, isPlain, view) {
      const { schema } = view.state;
      // With the Shift key everything arrives letter by letter.
      return format === 'markdown' && !isPlain ? readMarkdown(text, schema) : readPlainText(text, schema);
    },
  };
}

function readText(html: string): string {
  return new DOMParser().parseFromString(html, 'text/html').body.textContent.trim();
}

function readMarkdown(text: string, schema: Schema): Slice {
  const { body } = new DOMParser().parseFromString(markdownToHtml(text), 'text/html');
  return Slice.maxOpen(DocumentParser.fromSchema(schema).parse(body).content);
}

/** Blank lines part paragraphs; single line breaks stay. */
function readPlainText(text: string, schema: Schema): Slice {
  const { paragraph, hardBreak } = schema.nodes;
  const paragraphs = text
    .replace(/\r\n?/g, '\n')
    .split(/\n{2,}/)
    .map((lines) =>
      paragraph!.create(
        null,
        lines
          .split('\n')
          .flatMap((line, index) => [
            ...(index ? [hardBreak!.create()] : []),
            ...(line ? [schema.text(line)] : []),
          ]),
      ),
    );
  return Slice.maxOpen(Fragment.from(paragraphs));
}

function readDataUrl(address: string): File | null {
  const [, type = '', base64 = ''] = /^data:(image\/[\w.+-]+);base64,(.*)$/is.exec(address) ?? [];
  try {
    const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
    return bytes.length > 0
      ? new File([bytes], `image.${type.split('/')[1]!.split('+')[0]}`, { type })
      : null;
  } catch {
    // No image, whatever it says of itself.
    return null;
  }
}
