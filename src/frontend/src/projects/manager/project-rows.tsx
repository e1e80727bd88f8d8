/*
 * Lists the given projects with their badges, last words and actions, and lets several be ticked
 * and changed together. Row menu and selection bar call the same functions for archiving and
 * deleting, one with a single project, the other with the ticked ones. Renaming and choosing
 * categories go through dialogs, which local state opens and closes. Changes are not written into
 * the list here: the rows follow the projects passed in.
 */
import { Archive, ArchiveRestore, FolderKanban, Pencil, Star, Tag, Trash2 } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { SelectionBar } from '#lib/ui/list/selection-bar.js';
import { KEPT, sharingAction } from '#lib/ui/list/sharing-action.js';
import { useSelection } from '#lib/ui/list/use-selection.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import type { GraphGlance } from '#shared/graph/graph-glance.js';
import type { ProjectCategory, ProjectEntry } from '#shared/projects/projects.js';
import { selectProject, useCurrentProject } from '../current-project.js';
import { useProjectGlances } from '../project-list.js';
import { CategoryChoiceDialog } from './category-choice-dialog.js';
import { deleteProjects, setArchived, setFavorite, setPrivate } from './project-changes.js';
import { ProjectDetailsDialog } from './project-details-dialog.js';

/**
 * Projects are null while they are not known; an empty array is a known answer, and no selection
 * bar is shown for either.
 */
type ProjectRowsProps = {
  projects: ProjectEntry[] | null;
  categories: ProjectCategory[];
  query: string;
  error: string | null;
  onRetry: () => void;
  empty: ReactNode;
};

export function ProjectRows({ projects, categories, query, error, onRetry, empty }: ProjectRowsProps) {
  const currentId = useCurrentProject(({ currentProjectId }) => currentProjectId);
  const glances = useProjectGlances();
  // Holds the project as it was when its menu was used, so the dialog does not depend on the row
  // staying in the list.
  const [renamed, setRenamed] = useState<ProjectEntry | null>(null);
  // Ids of the projects whose categories are being chosen; an empty array means that the dialog is
  // closed. Kept apart from the selection, it lets the dialog go on when a change takes a project
  // out of the group.
  const [grouped, setGrouped] = useState<string[]>([]);
  // The array stays the same one from render to render until the projects change.
  const keys = useMemo(() => (projects ?? []).map(({ id }) => id), [projects]);
  const selection = useSelection(keys);
  // Deleting needs whole entries where the selection has ids, and a ticked id that is not among
  // the shown projects drops out here.
  const selected = (projects ?? []).filter(({ id }) => selection.has(id));
  // The length is checked because every() is true for an empty array. With one archived and one
  // active project ticked this is false, so the button says “Archive” and archives both.
  const isArchive = selected.length > 0 && selected.every(({ archived }) => archived);

  // Labels and icons come from the present state of the project, and each toggle sends the
  // opposite of it.
  const actionsOf = (project: ProjectEntry): RowAction[] => [
    {
      label: project.favorited ? 'Remove from favorites' : 'Add to favorites',
      icon: <Star className={project.favorited ? 'fill-sun text-sun' : undefined} />,
      onSelect: () => void setFavorite(project, !project.favorited),
    },
    { label: 'Rename', icon: <Pencil />, shortcut: 'F2', onSelect: () => setRenamed(project) },
    { label: 'Categories', icon: <Tag />, onSelect: () => setGrouped([project.id]) },
    sharingAction({
      isShared: !project.isPrivate,
      // The menu speaks of sharing and the project of privacy, hence the negation both here and in
      // isShared: sharing a project sets isPrivate to false.
      share: (isShared) => setPrivate(project, !isShared),
    }),
    {
      label: project.archived ? 'Restore' : 'Archive',
      icon: project.archived ? <ArchiveRestore /> : <Archive />,
      // The same call as in the bar, with a list of one.
      onSelect: () => void setArchived([project.id], !project.archived),
    },
    {
      label: 'Delete',
      icon: <Trash2 />,
      shortcut: 'Delete',
      isDanger: true,
      onSelect: () => void deleteProjects([project]),
    },
  ];

  // Each action is named after its project as well, as in “Rename: Boat”, since the same labels
  // recur in every row. The time is that of the last opening, or of the creation for a project
  // never opened.
  return (
    <>
      {/* Also before the first tick, which would else move the rows away from below the pointer. */}
      {keys.length > 0 && (
        <SelectionBar selection={selection}>
          <Button size="small" onClick={() => setGrouped(selection.keys)}>
            <Tag /> Categories
          </Button>
          <Button size="small" onClick={() => void setArchived(selection.keys, !isArchive)}>
            {isArchive ? <ArchiveRestore /> : <Archive />} {isArchive ? 'Restore' : 'Archive'}
          </Button>
          <Button size="small" look="danger" onClick={() => void deleteProjects(selected)}>
            <Trash2 /> Delete
          </Button>
        </SelectionBar>
      )}
      <ItemList
        id="projects"
        label="Projects"
        query={query}
        items={projects}
        itemKey={({ id }) => id}
        openKey={currentId}
        onOpen={open}
        selection={selection}
        error={error}
        onRetry={onRetry}
        empty={empty}
        row={(project) => ({
          title: project.name,
          detail: <Glance project={project} glance={glances[project.id]} />,
          icon: project.favorited ? <Star className="fill-sun text-sun" /> : <FolderKanban />,
          badge: <Badges project={project} categories={categories} />,
          meta: <RelativeTime time={project.lastOpenedAt ?? project.createdAt} />,
          actions: actionsOf(project).map((action) => ({
            ...action,
            name: `${action.label}: ${project.name}`,
          })),
          isDimmed: project.archived,
        })}
      />
      {renamed && <ProjectDetailsDialog project={renamed} onClose={() => setRenamed(null)} />}
      {grouped.length > 0 && (
        <CategoryChoiceDialog projectIds={grouped} categories={categories} onClose={() => setGrouped([])} />
      )}
    </>
  );
}

/** Why one would open it: what it is about, and where the conversation stands. */
function Glance({ project, glance }: { project: ProjectEntry; glance?: GraphGlance }) {
  // New projects are described by their names alone.
  const description = project.description === `Project: ${project.name}` ? '' : project.description;
  // An empty description takes up no line. The last words follow the count when there are some:
  // “Hi” adds “ · You: “Hi””, an empty string adds nothing.
  return (
    <>
      {description && <span className="block truncate text-ink-soft">{description}</span>}
      <span className="block truncate">
        {glance
          ? `${countOf(glance.messageCount, 'message')}${glance.lastWords && ` · You: “${glance.lastWords}”`}`
          : 'Nothing said yet'}
      </span>
    </>
  );
}

/**
 * Badges follow the order of the categories, not that in the project. An id that matches no
 * category, as while they load, shows nothing.
 */
function Badges({ project, categories }: { project: ProjectEntry; categories: ProjectCategory[] }) {
  return (
    <>
      {project.archived && <Badge>archived</Badge>}
      {project.isPrivate && (
        <span title={KEPT}>
          <Badge>kept from other programs</Badge>
        </span>
      )}
      {categories
        .filter(({ id }) => project.categories?.includes(id))
        .map(({ id, name, color }) => (
          <TintedBadge key={id} color={color ?? GREY}>
            {name}
          </TintedBadge>
        ))}
    </>
  );
}

/**
 * The view changes at once, without waiting for the selection to finish.
 */
function open({ id }: ProjectEntry): void {
  void selectProject(id);
  openView('flows');
}
