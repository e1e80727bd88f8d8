import type { ComponentProps } from 'react';
import { toOutsideBody } from '#lib/markdown/copy-markdown.js';
import { markdownToHtml } from '#lib/markdown/markdown-to-html.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { copyRichText } from '#lib/window/copy-text.js';

type CopyBioButtonProps = Pick<ComponentProps<typeof CopyButton>, 'look' | 'size'> & { draft: string };

/** A bio goes into mails and forms, where nobody wants to see the signs of Markdown. */
export function CopyBioButton({ draft, ...button }: CopyBioButtonProps) {
  const copy = () => {
    const body = toOutsideBody(markdownToHtml(draft));
    return copyRichText(body.innerHTML, writePlainText(body));
  };
  return <CopyButton text={draft.trim()} copy={copy} {...button} />;
}

/** Changes the elements on its way. */
function writePlainText(body: HTMLElement): string {
  for (const lineBreak of body.querySelectorAll('br')) lineBreak.replaceWith('\n');
  for (const struck of body.querySelectorAll('s')) struck.replaceWith('~~', ...struck.childNodes, '~~');
  for (const item of body.querySelectorAll('li:not([data-type])')) item.prepend('• ');
  for (const link of body.querySelectorAll('a')) {
    const address = link.getAttribute('href') ?? '';
    // A mail address and "www.example.org" are written without their beginning.
    if (!address.endsWith(link.textContent)) link.append(` (${address})`);
  }
  return Array.from(body.children, ({ textContent }) => textContent.trim()).join('\n\n');
}
