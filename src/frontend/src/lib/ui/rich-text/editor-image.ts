import Image from '@tiptap/extension-image';
import { NodeSelection } from '@tiptap/pm/state';
import { withoutPageKey, withPageKey } from '../../server/page-key.js';
import { findPreview } from './new-images.js';

/** Outside pictures that the user has asked for. */
const requested = new Set<string>();

/**
 * Pictures from other places on the internet stay a note until the user wants to see them: the mere request for one
 * could carry out what a model knows.
 */
export const EditorImage = Image.extend({
  addAttributes() {
    const { src, ...rest } = this.parent?.() ?? {};
    return { ...rest, src: { ...src, parseHTML: readAddress } };
  },

  parseHTML: () => [{ tag: 'img[src]', getAttrs: (image) => (readAddress(image) ? null : false) }],

  addKeyboardShortcuts() {
    return {
      Enter: () => {
        const { selection } = this.editor.state;
        if (!(selection instanceof NodeSelection)) return false;
        const image = this.editor.view.nodeDOM(selection.from);
        if (!(image instanceof HTMLElement) || !image.dataset.outside) return false;
        image.click();
        return true;
      },
    };
  },

  addNodeView() {
    return ({ node }) => {
      const { src, alt, title } = node.attrs;
      const image = document.createElement('img');
      const host = outsideHost(src);
      const show = () => {
        delete image.dataset.outside;
        image.alt = alt ?? '';
        image.title = title ?? '';
        image.referrerPolicy = 'no-referrer';
        const preview = findPreview(src);
        const showStored = () => {
          image.src = withPageKey(src);
        };
        // Some photos can only be shown as the server has converted them.
        image.addEventListener('error', () => preview?.stored.then(showStored, () => {}), { once: true });
        image.src = preview?.url ?? withPageKey(src);
      };
      if (!host || requested.has(src)) {
        show();
      } else {
        image.dataset.outside = host;
        image.alt = `${alt || 'Picture'} from ${host}, not loaded yet`;
        image.title = src;
        image.src = drawNote(`Load the picture from ${host}`);
        const load = () => {
          requested.add(src);
          show();
        };
        image.addEventListener('click', load, { once: true });
      }
      return { dom: image };
    };
  },
}).configure({ inline: true });

/** Where an image comes from; null for what is no address of an image, such as a program or a file of somebody else. */
function readAddress(image: HTMLElement): string | null {
  const source = image.getAttribute('src') ?? '';
  if (/^data:image\//i.test(source)) return source;
  const url = readUrl(source);
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  // Copied from another window, an own address is written out; the port in it changes with the next start.
  if (url.origin !== location.origin) return source;
  return withoutPageKey(source.includes('://') ? url.href.slice(url.origin.length) : source);
}

function outsideHost(source: string): string | null {
  const url = readUrl(source);
  return !url || url.protocol === 'data:' || url.origin === location.origin ? null : url.host;
}

function readUrl(source: string): URL | null {
  return URL.canParse(source, location.origin) ? new URL(source, location.origin) : null;
}

function drawNote(text: string): string {
  const width = text.length * 8 + 48;
  const note = new DOMParser().parseFromString(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="44" font-family="system-ui" font-size="14">
      <rect x="1" y="1" width="${width - 2}" height="42" rx="6" fill="#1f2a40" stroke="#647390" stroke-dasharray="4 4"/>
      <text x="50%" y="27" text-anchor="middle" fill="#38bdf8"/>
    </svg>`,
    'image/svg+xml',
  );
  note.querySelector('text')!.textContent = text;
  return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(note))}`;
}
