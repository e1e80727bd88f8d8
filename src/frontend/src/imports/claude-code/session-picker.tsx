/*
 * Lists the sessions, lets the user narrow them to one project and tick those to import. The
 * project filter decides which rows and keys the selection works with, and the new ids decide what
 * is ticked at first. The button hands the selected keys to the import and is disabled while one
 * is running. The picker does not clear its ticks after an import; it relies on its parent to
 * mount it anew.
 */
import { Check, SquareTerminal } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { SelectionBar } from '#lib/ui/list/selection-bar.js';
import { useSelection } from '#lib/ui/list/use-selection.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { Select } from '#lib/ui/select.js';
import { countOf } from '#lib/words/count-of.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { nameModel } from '#lib/words/model-names.js';
import type { ListedSession } from '#shared/imports/claude-code-import.js';
import { importSessions, nameProject } from './claude-code-imports.js';

/**
 * The parent derives newIds from the same sessions: they are the ids of those not imported yet, of
 * all projects.
 */
type SessionPickerProps = { sessions: ListedSession[]; newIds: string[]; isRunning: boolean };

/** All that is new is ticked; the user may take some away, or import others again. */
export function SessionPicker({ sessions, newIds, isRunning }: SessionPickerProps) {
  // The empty string stands for all projects, as in the first option of the select.
  const [project, setProject] = useState('');
  // A Set keeps the order of first appearance, so the projects are offered in the order in which
  // the sessions name them. With a single project the select is left out, as there would be
  // nothing to choose.
  const projects = useMemo(() => [...new Set(sessions.map(({ projectDir }) => projectDir))], [sessions]);
  // With sessions of projects A, A and B, choosing B leaves one row. The line above the list still
  // counts what is new in all projects, since it uses newIds.
  const listed = useMemo(
    () => sessions.filter(({ projectDir }) => !project || projectDir === project),
    [sessions, project],
  );
  // Remembered, so that the selection gets the same array again as long as the listed sessions
  // stay the same.
  const keys = useMemo(() => listed.map(({ sessionId }) => sessionId), [listed]);
  const selection = useSelection(keys, newIds);
  const chosen = selection.keys;
  return (
    <section aria-label="Sessions" className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-ink-soft text-sm">
          {newIds.length > 0
            ? `${countOf(newIds.length, 'session')} not imported yet.`
            : 'All sessions are here.'}
        </p>
        {projects.length > 1 && (
          <Select
            label="Project"
            isLabelHidden
            isSmall
            value={project}
            options={[
              { value: '', label: 'All projects' },
              ...projects.map((value) => ({ value, label: nameProject(value) })),
            ]}
            onChange={setProject}
          />
        )}
      </div>
      <div className="flex max-h-96 flex-col overflow-hidden rounded-lg border border-line">
        <SelectionBar selection={selection}>
          <Button size="small" look="primary" disabled={isRunning} onClick={() => importSessions(chosen)}>
            Import {countOf(chosen.length, 'session')}
          </Button>
        </SelectionBar>
        <div className="flex h-80 min-h-0 flex-col">
          <ItemList
            label="Sessions of Claude Code"
            items={listed}
            itemKey={({ sessionId }) => sessionId}
            selection={selection}
            onOpen={({ sessionId }) => selection.toggle(sessionId)}
            empty={null}
            row={(session) => ({
              title: session.firstMessage ?? nameProject(session.projectDir),
              detail: describe(session),
              icon: <SquareTerminal />,
              badge: session.alreadyImported && (
                <Badge tone="good">
                  <Check aria-hidden className="size-3" /> Imported
                </Badge>
              ),
              meta: <RelativeTime time={session.lastTimestamp ?? session.modifiedAt} />,
            })}
          />
        </div>
      </div>
    </section>
  );
}

/**
 * Gives the second line of a row. It tells when a session began, while the time at the row's edge
 * is that of its last message; both fall back to the time of the file's change if the session
 * holds no such time. The model is named only if it is known.
 */
function describe({
  firstTimestamp,
  modifiedAt,
  assistantCount,
  claudeModel,
  projectDir,
}: ListedSession): string {
  const begun = formatMoment(firstTimestamp ?? modifiedAt);
  return joinFacts(
    nameProject(projectDir),
    begun,
    countOf(assistantCount, 'reply', 'replies'),
    claudeModel && nameModel(claudeModel),
  );
}
