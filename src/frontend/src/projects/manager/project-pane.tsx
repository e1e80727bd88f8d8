/*
 * Shows the projects of the open group or, once something is typed, the hits of a search that
 * disregards the group. A search runs in project names and in conversations at once, and the pane
 * picks which result to show until the user does. The names go to the project rows, the
 * conversations to a list of their own. The whole answer comes in as a prop, so that its error and
 * its reload reach the rows too.
 */
import { FolderKanban } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Choice } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import type { ProjectCategory, ProjectEntry } from '#shared/projects/projects.js';
import { FlowMatches, LEFT_OUT, useFlowMatches } from './flow-matches.js';
import { findProjects, type Group, groupKey, listGroup } from './groups.js';
import { ProjectRows } from './project-rows.js';
import { ProjectWorkProgress } from './project-work-progress.js';

type ProjectPaneProps = {
  projects: ReturnType<typeof useAnswer<ProjectEntry[]>>;
  categories: ProjectCategory[];
  group: Group;
};

/**
 * The literal values also make up the type of the chosen place below.
 */
const PLACES = [
  { value: 'names', label: 'In names' },
  { value: 'flows', label: 'In conversations' },
] as const;

/**
 * Typed by every kind of group, so a new kind does not compile until it has a hint.
 */
const HINTS: Record<Group['type'], string> = {
  all: 'Each subject gets a canvas of its own, on which its conversations stay together.',
  recent: 'Each subject gets a canvas of its own, on which its conversations stay together.',
  'recently-created': 'Each subject gets a canvas of its own, on which its conversations stay together.',
  favorites: 'Mark a project with its star, and it will be here.',
  category: 'Choose “Categories” in the menu of a project to put it here.',
  archived: 'Projects that you archive leave all lists but this one.',
};

/**
 * Offered where there is no project at all, archived ones included; an empty group among other
 * projects shows its hint alone.
 */
function FirstProject() {
  return (
    <div className="flex gap-2">
      <Button onClick={() => raise('kestrelbay:new-project')}>Create a project</Button>
      <Button look="quiet" onClick={() => openView('converters')}>
        Use an imported conversation
      </Button>
    </div>
  );
}

/** The projects of a group, or what a search finds in all of them. */
export function ProjectPane({ projects, categories, group }: ProjectPaneProps) {
  const { data, error, reload } = projects;
  const [text, setText] = useState('');
  // Null until the user picks a place. A pick outlasts the search text, so the next search begins
  // there as well.
  const [chosenPlace, setPlace] = useState<(typeof PLACES)[number]['value'] | null>(null);
  // Blanks alone are no search, and the group stays in view.
  const wanted = text.trim();
  const said = useFlowMatches(wanted);
  // Null data stays null, which keeps “not loaded” apart from “nothing found”.
  const shown = useMemo(
    () => data && (wanted ? findProjects(data, wanted) : listGroup(data, group)),
    [data, wanted, group],
  );

  // True when the names are known to have no hit and the conversations at least one. While either
  // result is missing it is false, and the names stay in view. For “crampons”, with no such name
  // and one match, the place becomes 'flows'.
  const isOnlySaid = Boolean(wanted && shown?.length === 0 && said.matches?.length);
  const place = chosenPlace ?? (isOnlySaid ? 'flows' : 'names');
  // A count is undefined, not 0, as long as its projects are not loaded.
  const places = PLACES.map((option) => ({
    ...option,
    count: option.value === 'names' ? shown?.length : said.total,
  }));

  // All searches share one key, so typing on keeps the rows mounted, while going to another group
  // or back from a search mounts them anew and drops their state. The hint that nobody has said it
  // either needs a known, empty result; until then no hint is given.
  return (
    <div className="flex h-full flex-col">
      <ProjectWorkProgress />
      <div className="border-line border-b px-4 py-2.5">
        <FilterBar label="Search projects">
          <SearchField
            label="Search all projects"
            value={text}
            onChange={setText}
            resultsId="projects"
            isSmall
            autoFocus
            className="w-64"
          />
          {wanted && (
            <Choice label="Where" isLabelHidden options={places} value={place} onChange={setPlace} />
          )}
        </FilterBar>
      </div>
      {wanted && place === 'flows' ? (
        <>
          {isOnlySaid && (
            <p className="px-4 pt-3 text-ink-soft text-sm">No project has this name, but it was said here:</p>
          )}
          <FlowMatches found={said} />
        </>
      ) : (
        <ProjectRows
          // What was ticked in one group must not be deleted from another.
          key={wanted ? 'search' : groupKey(group)}
          projects={shown}
          categories={categories}
          query={wanted}
          error={error && `Your projects could not be loaded. ${error}`}
          onRetry={reload}
          empty={
            wanted ? (
              <EmptyState
                title="No project has this name"
                hint={
                  said.matches?.length === 0 ? `Nobody has said it in one, either. ${LEFT_OUT}` : undefined
                }
              />
            ) : (
              <EmptyState
                icon={<FolderKanban />}
                title="No projects here"
                hint={HINTS[group.type]}
                action={data?.length === 0 && <FirstProject />}
              />
            )
          }
        />
      )}
    </div>
  );
}
