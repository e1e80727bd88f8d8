import { FolderKanban } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { ProjectCategory, ProjectEntry } from '../../../../shared/projects.js';
import { Choice } from '../../lib/ui/choice.js';
import { FilterBar } from '../../lib/ui/filter-bar.js';
import { SearchField } from '../../lib/ui/search-field.js';
import { EmptyState } from '../../lib/ui/states.js';
import type { useAnswer } from '../../lib/use-answer.js';
import { FlowMatches } from './flow-matches.js';
import { findProjects, type Group, groupKey, listGroup } from './groups.js';
import { ProjectRows } from './project-rows.js';

type ProjectPaneProps = {
  projects: ReturnType<typeof useAnswer<ProjectEntry[]>>;
  categories: ProjectCategory[];
  group: Group;
};

const PLACES = [
  { value: 'names', label: 'In names' },
  { value: 'flows', label: 'In conversations' },
] as const;

const HINTS: Record<Group['type'], string> = {
  all: 'Create one with the button above, or make some of imported conversations.',
  recent: 'Create one with the button above, or make some of imported conversations.',
  'recently-created': 'Create one with the button above, or make some of imported conversations.',
  favorites: 'Mark a project with its star, and it will be here.',
  category: 'Choose “Categories” in the menu of a project to put it here.',
  archived: 'Projects that you archive leave all lists but this one.',
};

/** The projects of a group, or what a search finds in all of them. */
export function ProjectPane({ projects, categories, group }: ProjectPaneProps) {
  const { data, error, reload } = projects;
  const [text, setText] = useState('');
  const [place, setPlace] = useState<(typeof PLACES)[number]['value']>('names');
  const wanted = text.trim();
  const shown = useMemo(
    () => data && (wanted ? findProjects(data, wanted) : listGroup(data, group)),
    [data, wanted, group],
  );

  return (
    <div className="flex h-full flex-col">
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
            <Choice label="Where" isLabelHidden options={PLACES} value={place} onChange={setPlace} />
          )}
        </FilterBar>
      </div>
      {wanted && place === 'flows' ? (
        <FlowMatches text={wanted} />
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
                hint="It may have been said in one: search in conversations."
              />
            ) : (
              <EmptyState icon={<FolderKanban />} title="No projects here" hint={HINTS[group.type]} />
            )
          }
        />
      )}
    </div>
  );
}
