/*
 * Lists one output file of a run and shows its content when opened. The content is asked for by a
 * component that exists only while the file is open, so closed files cost no request. How the text
 * is drawn depends on the ending of the name: as Markdown, as indented JSON, or as it stands.
 */
import { ChevronRight, FolderOpen } from 'lucide-react';
import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type {
  PublicScheduledTask,
  TaskOutputContent,
  TaskOutputFile,
} from '#shared/plans/scheduled-tasks.js';
import { taskPath } from './use-scheduled-tasks.js';

/** What a task returns is kept as "latest.txt", and mostly written by a model. */
const TEXTS = ['md', 'markdown', 'txt'];

type TaskOutputViewerProps = { task: PublicScheduledTask; file: TaskOutputFile; startsOpen: boolean };

/** A file as one run has written it. It is read when it is first opened. */
export function TaskOutputViewer({
  task,
  file: { name, bytes, writtenAt },
  startsOpen,
}: TaskOutputViewerProps) {
  // `startsOpen` counts only for the first render. If the run is no longer the newest later on,
  // the file stays as the user sees it.
  const [isOpen, setIsOpen] = useState(startsOpen);
  // The name is encoded because it becomes one part of the path: "a/b.txt" turns into "a%2Fb.txt".
  // With `writtenAt` two writings of the same name have different paths, and are not taken for one
  // another.
  const path = taskPath(task, `/output-content/${encodeURIComponent(name)}?writtenAt=${writtenAt}`);
  // Sends the plain name in the body, where no encoding is needed. A failure is reported by
  // `attempt` under the given text.
  const reveal = () =>
    attempt('The file could not be shown', () =>
      sendJson('POST', taskPath(task, '/reveal-output'), { filename: name }),
    );
  return (
    <li>
      <div className="flex items-center gap-1 text-ink-faint text-xs">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="flex min-w-0 items-center gap-1.5 rounded-md py-1 text-left hover:text-ink"
        >
          <ChevronRight
            aria-hidden
            className={classNames('size-3.5 shrink-0 transition-transform', isOpen && 'rotate-90')}
          />
          <span className="min-w-0 break-all text-ink-soft">{name}</span>
          <span className="shrink-0">({bytes} bytes)</span>
        </button>
        <IconButton label="Show in folder" size="small" onClick={reveal}>
          <FolderOpen />
        </IconButton>
      </div>
      {isOpen && <FileContent path={path} />}
    </li>
  );
}

function FileContent({ path }: { path: string }) {
  // No interval is passed, unlike for the list of runs, since the path names one particular
  // writing.
  const { data, error, isLoading } = useAnswer<TaskOutputContent>(path);
  return (
    <div className="max-h-96 overflow-auto">
      {isLoading && <p className="text-ink-faint">Loading…</p>}
      {error && <p className="text-ink-soft">{error}</p>}
      {data && !error && <WrittenText {...data} />}
      {data?.truncated && <p className="mt-2 text-ink-faint">(truncated — open the file to see the rest)</p>}
    </div>
  );
}

function WrittenText({ filename, content }: TaskOutputContent) {
  // The part after the last dot, in lower case: "Report.MD" gives "md". A name without a dot gives
  // the whole name, and one that ends in a dot gives an empty text, which falls through to the
  // plain display.
  const extension = filename.split('.').at(-1)?.toLowerCase();
  if (extension && TEXTS.includes(extension)) return <MarkdownLite text={content} />;
  return (
    <pre className="cursor-text select-text whitespace-pre-wrap break-words font-mono [font-variant-ligatures:none]">
      {extension === 'json' ? indentJson(content) : content}
    </pre>
  );
}

/**
 * Turns {"tempF":62} into lines indented by two spaces. It changes only the display, not the file.
 */
function indentJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    // Content that was cut off, or was not JSON in the first place, cannot be parsed and is shown
    // unchanged.
    return text;
  }
}
