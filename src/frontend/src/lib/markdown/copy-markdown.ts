import { copyRichText } from '../window/copy-text.js';
import { writeForOthers } from './for-other-programs.js';

/** For mails and documents as it looks, for everything else as it was written. Tells whether it is on the clipboard. */
export function copyMarkdown(markdown: string): Promise<boolean> {
  const render = async () => {
    const { markdownToHtml } = await import('./markdown-to-html.js');
    return toOutsideBody(markdownToHtml(markdown)).innerHTML;
  };
  return copyRichText(render(), markdown);
}

/** Without images: other programs load one at once, which could carry to its owner what the model knows that named it. */
export function toOutsideBody(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const image of body.querySelectorAll('img')) image.replaceWith(image.alt || image.src);
  writeForOthers(body);
  return body;
}
