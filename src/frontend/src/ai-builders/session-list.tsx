import { Plus, Trash2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { confirm } from '#lib/window/confirm.js';
import { formatDay } from '#lib/words/format-times.js';
import type { BuilderListAnswer, BuilderSession } from '#shared/graph/ai-builders.js';
import type { BuilderKind } from './builder-kind.js';

type SessionListProps = {
  kind: BuilderKind;
  openId: string | null;
  onOpen: (session: BuilderSession) => void;
  onNew: () => void;
  onDeleted: (sessionId: string) => void;
};

export function SessionList({ kind, openId, onOpen, onNew, onDeleted }: SessionListProps) {
  const { data, error, reload } = useBuilderSessions(kind);

  const askToDelete = async ({ id }: BuilderSession) => {
    const isDeleted = await confirm({
      title: 'Delete this builder session?',
      message: 'This cannot be undone.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () => sendJson('DELETE', `/api/${kind.path}/${encodeURIComponent(id)}`),
    });
    if (!isDeleted) return;
    onDeleted(id);
    await reload();
  };

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="flex flex-col gap-3 p-3">
        <Button look={openId ? 'secondary' : 'primary'} onClick={onNew}>
          <Plus /> New Builder Session
        </Button>
        <h2 className="font-medium text-ink-soft text-sm">Builder Sessions</h2>
      </div>
      <ItemList
        label="Builder Sessions"
        items={data?.builders ?? null}
        itemKey={({ id }) => id}
        row={(session) => ({
          title: String(session[kind.nameField]),
          meta: formatDay(session.updatedAt),
          actions: [
            {
              label: 'Delete session',
              icon: <Trash2 />,
              isDanger: true,
              onSelect: () => askToDelete(session),
            },
          ],
        })}
        openKey={openId}
        onOpen={onOpen}
        error={error}
        onRetry={reload}
        empty={<p className="px-3 text-ink-faint text-sm">No builder sessions yet</p>}
        className="min-h-0 flex-1"
      />
    </div>
  );
}

export function useBuilderSessions({ path }: BuilderKind) {
  return useAnswer<BuilderListAnswer>(`/api/${path}/list`);
}
