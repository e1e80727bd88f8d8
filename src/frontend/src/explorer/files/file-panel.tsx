/*
 * Lists the files of one subfolder as rows that can be walked with the keys, and shows a loading,
 * error or empty state when there are no rows to show. The answer of the server is passed down in
 * its own order, and a row's index is what ties together its key, its file and its actions. What a
 * row can do is decided by listFileActions, while titles and facts are worked out here from the
 * file and the list of projects.
 */
import { ArrowLeft } from 'lucide-react';
import { useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { IconButton } from '#lib/ui/button.js';
import { RowsFrame } from '#lib/ui/list/rows-frame.js';
import { useRows } from '#lib/ui/list/use-rows.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import { formatDay } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { SourceFile, SourceFiles } from '#shared/memory/memory-sources.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { useAllProjects } from '../../projects/project-list.js';
import { filesPathOf, rayIdOf, type SourceRay } from '../sources/memory-source.js';
import { listFileActions } from './list-file-actions.js';
import { SourceFileCard } from './source-file-card.js';
import { useFileActions } from './use-file-actions.js';

type FilePanelProps = {
  ray: SourceRay;
  /** The name of the file whose text is shown. */
  shownFile: string | null;
  onView: (file: SourceFile) => void;
  onClose: () => void;
};

/** The files of the chosen subfolder. */
export function FilePanel({ ray, shownFile, onView, onClose }: FilePanelProps) {
  // The deletion in useFileActions reloads the answer under this same path, so both sides must
  // build it with filesPathOf.
  const { data, error, reload } = useAnswer<SourceFiles>(filesPathOf(ray));
  const label = `${folderDisplayName(ray.source)} · ${ray.subfolder}`;
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <header className="flex items-center gap-2 border-line border-b px-3 py-2">
        <IconButton label="All sources" size="small" onClick={onClose}>
          <ArrowLeft />
        </IconButton>
        <h2 className="min-w-0 flex-1 truncate font-medium text-sm" title={label}>
          {label}
        </h2>
        {data && (
          <span className="text-ink-faint text-xs tabular-nums">{data.files.length.toLocaleString()}</span>
        )}
      </header>
      {!data &&
        (error ? (
          <ErrorState title="The files could not be listed" message={error} onRetry={reload} />
        ) : (
          <LoadingState />
        ))}
      {data?.files.length === 0 && (
        <EmptyState title="No files yet" hint="What comes to this folder will be listed here." />
      )}
      {data && data.files.length > 0 && (
        <FileRows key={rayIdOf(ray)} {...{ ray, shownFile, onView, label }} files={data.files} />
      )}
    </div>
  );
}

type FileRowsProps = Omit<FilePanelProps, 'onClose'> & { files: SourceFile[]; label: string };

/**
 * Mounted only when there is at least one file, and keyed by the ray's id, so that the state of
 * the rows starts anew for another folder instead of carrying over.
 */
function FileRows({ ray, files, shownFile, onView, label }: FileRowsProps) {
  // One key for each file and in the same order, because the index that the rows hand back is used
  // to look up the file. The memo keeps the same array until the files change.
  const keys = useMemo(() => files.map(({ name }) => name), [files]);
  const rows = useRows({ keys, openKey: shownFile, rowHeight: 56, name: filesPathOf(ray) });
  const actions = useFileActions();
  const { data: projects } = useAllProjects();
  // Built anew on each call, so that labels and disabled states follow what is running at that
  // moment.
  const actionsOf = (index: number) => {
    const file = files[index]!;
    // A click, a key and the button all come through here when they view a file, so the rows hear
    // which index is about to open before onView is called.
    const view = () => {
      rows.expectOpen(index);
      onView(file);
    };
    return listFileActions({ ray, file, actions, onView: view });
  };
  return (
    <RowsFrame
      rows={rows}
      role="grid"
      label={`Files of ${label}`}
      actions={actionsOf}
      onKey={({ key }, index) => {
        // False leaves other keys unhandled by this callback. Enter and the space bar run the
        // first action, the same one that a click on the row runs, so the order in listFileActions
        // decides what they do.
        if (key !== 'Enter' && key !== ' ') return false;
        actionsOf(index)[0]?.onSelect();
        return true;
      }}
    >
      {(index, rowId) => {
        // The index comes from the keys, which hold one entry for each file, so the lookup finds a
        // file.
        const file = files[index]!;
        return (
          <SourceFileCard
            id={rowId}
            index={index}
            title={nameFile(file, projects ?? [])}
            facts={joinFacts(describeLength(file), formatDay(file.lastTimestamp ?? file.modified))}
            actions={actionsOf(index)}
            isOpen={file.name === shownFile}
            isCursor={index === rows.cursor}
          />
        );
      }}
    </RowsFrame>
  );
}

/** The file of a canvas bears an id, which only its project can tell. One that was made of a chat bears its title. */
function nameFile({ name, title = name }: SourceFile, projects: readonly ProjectEntry[]): string {
  // A file "abc.json" is looked up as the graph "abc". A project that has an originalFile gives no
  // name of its own here, so the title of the file is used instead. Until the projects have
  // loaded, the list is empty and the title is used as well.
  const graphId = name.replace(/\.json$/, '');
  const project = projects.find(({ primaryGraphId }) => primaryGraphId === graphId);
  const ownName = project?.originalFile ? '' : project?.name;
  // An empty string must fall through to the next choice, which is why these are not joined with a
  // nullish operator.
  return ownName || nameConversation(title) || 'Conversation without a name';
}

/** Notes and pictures are made of neither messages nor nodes. */
function describeLength({ size, messageCount, nodeCount }: SourceFile): string {
  // A count of 0 messages is treated like none and falls through, whereas 0 nodes is still told as
  // a count. Only a file without a node count is described by its size.
  if (messageCount) return countOf(messageCount, 'message');
  return nodeCount === undefined ? formatByteSize(size) : countOf(nodeCount, 'node');
}
