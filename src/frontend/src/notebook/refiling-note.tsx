import { Button } from '../lib/ui/button.js';
import { namesOf } from './locations.js';
import { isLeft, type Notebook } from './notebook.js';
import type { PageDocument } from './page-document.js';

/** Says that the open page will follow the user to the folder that they have gone to, while it can still be kept. */
export function RefilingNote({ notebook, page }: { notebook: Notebook; page: PageDocument }) {
  const location = notebook.state((state) => state.location);
  const breadcrumb = page.state(({ item }) => item.breadcrumb);
  if (!isLeft(page, location)) return null;
  const folder = namesOf(breadcrumb).at(-1);
  return (
    <span role="status" className="ml-auto flex shrink-0 items-center gap-2 text-sun text-xs">
      The page moves here with its next change.
      <Button size="small" className="max-w-48" onClick={() => notebook.setLocation(breadcrumb)}>
        <span className="truncate">Keep it in {folder}</span>
      </Button>
    </span>
  );
}
