import type { Notebook } from './notebook.js';
import type { PageDocument } from './page-document.js';

type PageTitleProps = { notebook: Notebook; page: PageDocument; onEnter: () => void };

export function PageTitle({ notebook, page, onEnter }: PageTitleProps) {
  const title = page.state(({ item }) => item.title);
  return (
    <input
      aria-label="Page title"
      placeholder="Page title..."
      value={title}
      onChange={({ target }) => {
        notebook.stay();
        notebook.fileHere(page);
        page.edit({ title: target.value });
      }}
      onBlur={() => void page.save()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onEnter();
      }}
      className="w-full min-w-0 bg-transparent font-semibold text-2xl outline-none placeholder:text-ink-faint"
    />
  );
}
