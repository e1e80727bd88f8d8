import { Plus } from 'lucide-react';
import type { ProjectEntry } from '../../../shared/projects.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { raise } from '../lib/window-events.js';
import { selectProject } from '../projects/current-project.js';
import { formatTimeAgo } from './home-times.js';

const SHOWN = 5;

export function RecentProjects({ projects }: { projects: ProjectEntry[] | null }) {
  const recent = projects?.toSorted((a, b) => lastUse(b) - lastUse(a)).slice(0, SHOWN);
  const hasProjects = recent !== undefined && recent.length > 0;
  return (
    <Card
      title="Recent Projects"
      actions={
        hasProjects && (
          <Button look="primary" size="small" aria-label="New Project" onClick={createProject}>
            <Plus /> New
          </Button>
        )
      }
    >
      {hasProjects ? (
        <ul className="-mx-2">
          {recent?.map(({ id, name, lastOpenedAt }) => (
            <li key={id}>
              <button
                type="button"
                onClick={() => open(id)}
                className="flex w-full items-baseline gap-3 rounded-md px-2 py-1 text-left hover:bg-raised"
              >
                <span className="min-w-0 flex-1 truncate">{name}</span>
                <span className="shrink-0 text-ink-faint text-xs">{formatTimeAgo(lastOpenedAt)}</span>
              </button>
            </li>
          ))}
        </ul>
      ) : (
        <>
          <p className="py-4 text-ink-faint">
            {recent ? 'No projects yet' : 'Your projects could not be loaded.'}
          </p>
          <Button look="primary" onClick={createProject}>
            <Plus /> New Project
          </Button>
        </>
      )}
    </Card>
  );
}

const createProject = () => raise('kestrelbay:new-project');

function open(projectId: string): void {
  void selectProject(projectId);
  openView('flows');
}

function lastUse({ lastOpenedAt }: ProjectEntry): number {
  return Date.parse(lastOpenedAt ?? '') || 0;
}
