/*
 * A textarea of one row edits the page's title: each change goes into the page document at once,
 * leaving the field saves it, and Enter hands over to the caller.
 */
import type { Notebook } from './notebook.js';
import type { PageDocument } from './page-document.js';

type PageTitleProps = { notebook: Notebook; page: PageDocument; onEnter: () => void };

export function PageTitle({ notebook, page, onEnter }: PageTitleProps) {
  const title = page.state(({ item }) => item.title);
  return (
    <textarea
      rows={1}
      aria-label="Page title"
      placeholder="Page title..."
      value={title}
      onChange={({ target }) => {
        notebook.stay();
        // What is pasted may have several lines, a title has one.
        page.edit({ title: target.value.replace(/\s*\n\s*/g, ' ') });
      }}
      onBlur={() => void page.save()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return;
        // Without this the textarea would take a line break, which `onChange` turns into a blank.
        event.preventDefault();
        onEnter();
      }}
      className="field-sizing-content block w-full min-w-0 resize-none bg-transparent font-semibold text-2xl outline-none placeholder:text-ink-faint"
    />
  );
}
