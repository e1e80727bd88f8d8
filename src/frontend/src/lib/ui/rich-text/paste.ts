/*
 * Turns what is pasted or dropped into content of the editor, through props that share the RTF of
 * the last paste. The DOM event notes that RTF before ProseMirror reads the HTML, which is then
 * repaired step by step in a document of its own. Image files are inserted directly if hardly any
 * text came with them. Pictures are stored just while `getStoreImage` returns a function, and it
 * is asked anew for each event.
 */
import { DOMParser as DocumentParser, Fragment, type Schema, Slice } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import type { EditorProps, EditorView } from '@tiptap/pm/view';
import { readDataUrl } from '../../images/data-url.js';
import { markdownToHtml } from '../../markdown/markdown-to-html.js';
import { showToast } from '../../window/toast.js';
import { countOf } from '../../words/count-of.js';
import { restoreStoredImages } from './copied-images.js';
import { removeObviousFormats, restoreHeadings, writeOutStyles } from './copied-styles.js';
import { addImageFile } from './new-images.js';
import { removeHiddenParts, removeTableLayout, restoreSymbols } from './office-parts.js';
import type { RichTextFormat, StoreImage } from './rich-text.js';
import { readRtfImages } from './rtf-images.js';
import { alignCells } from './table-alignment.js';
import { joinInnerLists, restoreTasks, restoreWordLists } from './word-lists.js';
import { restoreComments, restoreNotes } from './word-notes.js';

/** With less text than this, copied HTML is an image with its caption. */
const CAPTION_LENGTH = 10;

type PasteOptions = { format: RichTextFormat; getStoreImage: () => StoreImage | undefined };

/** What becomes of texts, images and pages that come from the clipboard or are dropped. */
export function createPasteProps({ format, getStoreImage }: PasteOptions): EditorProps {
  function insertImages(view: EditorView, files: File[], store: StoreImage): void {
    // Each dispatch gives the view a new state, so state is read again for every file. The cursor
    // ends up behind the image just inserted, which keeps the files in their order.
    for (const file of files) {
      const image = view.state.schema.nodes.image!.create({ src: addImageFile(view, file, store, format) });
      view.dispatch(view.state.tr.replaceSelectionWith(image).scrollIntoView());
    }
  }

  /** What an office program has copied beside its HTML, which has only the names of its pictures. */
  let copiedRtf = '';

  function storeImages(view: EditorView, body: HTMLElement): void {
    const store = getStoreImage();
    if (!store) return;
    const keep = (image: HTMLImageElement, file?: File | null) => {
      if (file) image.setAttribute('src', addImageFile(view, file, store, format));
    };
    for (const image of body.querySelectorAll<HTMLImageElement>('img[src^="data:image/" i]')) {
      keep(image, readDataUrl(image.src));
    }
    const named = [...body.querySelectorAll<HTMLImageElement>('img[src^="file:" i]')];
    if (named.length === 0) return;
    // RTF pictures carry no name that would match the HTML, so they are paired by position. With
    // two names and one picture found, both images keep their `src` and the user is told of 2.
    const found = readRtfImages(copiedRtf);
    // If some were left out there, nobody knows which one belongs where.
    const files = found.length === named.length ? found : named.map(() => null);
    for (const [index, image] of named.entries()) keep(image, files[index]);
    tellOfMissing(files.filter((file) => !file).length);
  }

  return {
    handleDOMEvents: {
      paste(_view, { clipboardData }) {
        // `transformPastedHTML` gets no clipboard data, so the RTF has to be kept here first.
        // Without RTF it becomes empty, or the pictures of an earlier paste would be used again.
        // As nothing is returned, ProseMirror goes on with the paste.
        copiedRtf = clipboardData?.getData('text/rtf') ?? '';
      },
    },

    handlePaste(view, { clipboardData }) {
      const [files, store] = [findImages(clipboardData), getStoreImage()];
      if (files.length === 0 || !store) return false;
      insertImages(view, files, store);
      return true;
    },

    handleDrop(view, { dataTransfer, clientX, clientY }, _slice, isMoved) {
      const [files, store] = [findImages(dataTransfer), getStoreImage()];
      if (isMoved || files.length === 0 || !store) return false;
      const place = view.posAtCoords({ left: clientX, top: clientY });
      if (place) {
        // The place may lie between two blocks, where no cursor can stand; `near` finds the
        // closest one that can. Outside of the text there is no place, and the images go to the
        // present selection.
        const cursor = TextSelection.near(view.state.doc.resolve(place.pos));
        view.dispatch(view.state.tr.setSelection(cursor));
      }
      insertImages(view, files, store);
      return true;
    },

    transformPastedHTML(html, view) {
      // HTML without any of these signs is returned unparsed. A repair added below needs its own
      // sign here, or it will not run for HTML that has no other.
      if (
        !/mso-list|data:image|font-weight|underline|file:|<(?:[uo]l|li|q|t[dh]|style)\b|display:\s*none|\shidden\b|wingdings|symbol|href=["']?[^"'>]*#/i.test(
          html,
        )
      )
        return html;
      const { body } = new DOMParser().parseFromString(html, 'text/html');
      // Must come first: `removeHiddenParts` and `restoreSymbols` look at the elements' own
      // styles, and would miss what a class in a style sheet says.
      writeOutStyles(body);
      removeHiddenParts(body);
      removeTableLayout(body);
      restoreHeadings(body);
      restoreWordLists(body);
      restoreSymbols(body);
      joinInnerLists(body);
      restoreTasks(body);
      alignCells(body);
      // Browsers add these marks only where they show a page.
      for (const quote of body.querySelectorAll('q')) quote.replaceWith('“', ...quote.childNodes, '”');
      restoreComments(body);
      restoreNotes(body, view.state.doc.textContent);
      restoreStoredImages(body);
      removeObviousFormats(body);
      // By now the hidden parts are gone, so no picture is stored for a place that has been
      // removed.
      storeImages(view, body);
      return body.innerHTML;
    },

    clipboardTextParser(text, _context, isPlain, view) {
      const { schema } = view.state;
      // With the Shift key everything arrives letter by letter.
      return format === 'markdown' && !isPlain ? readMarkdown(text, schema) : readPlainText(text, schema);
    },
  };
}

/** The images that came along, unless it is only a picture of copied text, as office programs add it. */
function findImages(data: DataTransfer | null): File[] {
  const files = [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
  if (files.length === 0) return [];
  const { body } = new DOMParser().parseFromString(data!.getData('text/html'), 'text/html');
  // Without HTML the text is empty and the files count. Ten letters still pass as a caption; from
  // eleven on, the HTML is pasted instead.
  return body.textContent.trim().length > CAPTION_LENGTH ? [] : files;
}

function tellOfMissing(count: number): void {
  if (count === 0) return;
  const hint = 'Copy pictures one by one, or insert them as files.';
  showToast(`${countOf(count, 'picture')} did not come along. ${hint}`, 8000, 'warning');
}

function readMarkdown(text: string, schema: Schema): Slice {
  const { body } = new DOMParser().parseFromString(markdownToHtml(text), 'text/html');
  return Slice.maxOpen(DocumentParser.fromSchema(schema).parse(body).content);
}

/** Blank lines part paragraphs; single line breaks stay. */
function readPlainText(text: string, schema: Schema): Slice {
  const { paragraph, hardBreak } = schema.nodes;
  // "a\nb\n\nc" becomes two paragraphs: "a", a break and "b", then "c". Empty lines add no text
  // node, since ProseMirror refuses empty ones.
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
  // Open at both ends, a single paragraph joins the line at the cursor instead of splitting it.
  return Slice.maxOpen(Fragment.from(paragraphs));
}
