/*
 * Shows the projects by last use: the latest one large, with a button to continue, and a few
 * others as a list below. The projects come in as a prop, while the words and message counts come
 * from glances looked up by project id, which may be missing for a project. A click on any project
 * selects it and opens the same view. Without projects, a card for either a failed load or an
 * empty list takes the place of all this.
 */
import { ArrowRight, Plus } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { classNames } from '#lib/ui/class-names.js';
import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import { countOf } from '#lib/words/count-of.js';
import type { GraphGlance } from '#shared/graph/graph-glance.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { selectProject } from '../projects/current-project.js';
import { loadAllProjects, useProjectGlances } from '../projects/project-list.js';
import { formatTimeAgo } from './home-times.js';

/**
 * Includes the large entry: of eight projects, one stands on top, four are listed and three are
 * left out.
 */
const SHOWN = 5;

/** Where the user stopped last, and what else they have been at. */
export function RecentProjects({ projects }: { projects: ProjectEntry[] | null }) {
  const glances = useProjectGlances();
  // `toSorted` works on a copy, so the list passed in as a prop keeps its order. Null and an empty
  // list both leave `last` undefined.
  const [last, ...others] = projects?.toSorted((a, b) => lastUse(b) - lastUse(a)).slice(0, SHOWN) ?? [];
  // Here the two are told apart: null becomes the card that offers another try, an empty list the
  // invitation to a first project.
  if (!last) return <NoProjects isKnown={projects !== null} />;

  const lastWords = glances[last.id]?.lastWords;
  return (
    <Card title="Recent Projects" className="flex flex-col">
      <div className="flex items-end gap-4 rounded-md bg-raised/60 px-4 py-3">
        <div className="min-w-0 flex-1">
          <p className="flex items-baseline gap-3">
            <button
              type="button"
              onClick={() => open(last.id)}
              className="min-w-0 truncate font-semibold text-lg hover:underline"
            >
              {last.name}
            </button>
            <Time project={last} />
          </p>
          <p className="line-clamp-2 text-ink-soft text-sm">
            {lastWords ? `You: “${lastWords}”` : countMessages(glances[last.id])}
          </p>
        </div>
        <Button look="primary" onClick={() => open(last.id)}>
          Continue <ArrowRight />
        </Button>
      </div>
      <ul className="-mx-2 mt-2">
        {others.map((project) => (
          <OtherProject key={project.id} project={project} lastWords={glances[project.id]?.lastWords} />
        ))}
      </ul>
      <div className="mt-auto pt-3">
        <NewProjectButton />
      </div>
    </Card>
  );
}

function OtherProject({ project, lastWords }: { project: ProjectEntry; lastWords?: string | null }) {
  // Without last words the name may fill the row; with them it is held to 45% so that both fit,
  // each cut off by itself.
  return (
    <li>
      <button
        type="button"
        onClick={() => open(project.id)}
        className="flex w-full items-baseline gap-3 rounded-md px-2 py-1.5 text-left hover:bg-raised"
      >
        <span className={classNames('truncate', lastWords ? 'max-w-[45%] shrink-0' : 'min-w-0 flex-1')}>
          {project.name}
        </span>
        {lastWords && <span className="min-w-0 flex-1 truncate text-ink-faint text-sm">{lastWords}</span>}
        <Time project={project} />
      </button>
    </li>
  );
}

function Time({ project }: { project: ProjectEntry }) {
  return <span className="shrink-0 text-ink-faint text-xs">{formatTimeAgo(project.lastOpenedAt)}</span>;
}

/** Where only assistants have spoken. */
function countMessages(glance?: GraphGlance): string {
  // Called where there are no last words of the user. A glance with three messages gives their
  // count; no glance at all gives the fixed sentence.
  return glance ? countOf(glance.messageCount, 'message') : 'Nothing said yet';
}

function NoProjects({ isKnown }: { isKnown: boolean }) {
  if (!isKnown) {
    return (
      <Card title="Recent Projects">
        <p className="mb-4 text-ink-faint">Your projects could not be loaded.</p>
        <Button onClick={() => void loadAllProjects().catch(() => {})}>Try again</Button>
      </Card>
    );
  }
  return (
    <Card title="Recent Projects">
      <p>No projects yet</p>
      <p className="mt-1 mb-4 text-ink-faint text-sm">
        A project is a canvas for one subject. Ask your first question there, and it will wait here for you.
      </p>
      <NewProjectButton look="primary" />
    </Card>
  );
}

function NewProjectButton({ look }: { look?: 'primary' }) {
  return (
    <Button look={look} onClick={() => raise('kestrelbay:new-project')}>
      <Plus /> New Project
    </Button>
  );
}

/**
 * The selection is not awaited, so the view opens at once. Within this module the name hides the
 * browser's own `window.open`.
 */
function open(projectId: string): void {
  void selectProject(projectId);
  openView('flows');
}

/**
 * A missing or unreadable date parses to NaN, which becomes 0, so such projects sort behind the
 * dated ones. NaN in the comparison would count as a tie with everything and spoil the order.
 */
function lastUse({ lastOpenedAt }: ProjectEntry): number {
  return Date.parse(lastOpenedAt ?? '') || 0;
}
