import { Archive, MessagesSquare, Trash2, Waypoints } from 'lucide-react';
import { ApiError, sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import type { ConversationText, PastMessage } from '#shared/memory/past-conversations.js';
import { archiveMemories, deleteForGood } from '../../archived-memories/change-archive.js';
import { continueConversation, findProjectOf, isMadeOf } from '../../converters/conversions.js';
import { SOURCES_PATH, showLaterMessages } from '../../converters/later-messages.js';
import { takeFromCanvases } from '../../converters/take-from-canvases.js';
import { CONVERSATIONS_PATH } from '../../lumora/chat/conversation/settle-tools.js';
import { useProjects } from '../../projects/project-list.js';
import { isLumoraChat, openMessage } from './open-message.js';

type ActionsProps = {
  data: ConversationText;
  shown: PastMessage[];
  /** Where the user reads: the canvas begins there. */
  read: PastMessage | undefined;
  isWhole: boolean;
  onDeleted: () => void;
  /** Called when a deleted conversation has come back from the archive. */
  onReturn?: () => void;
};

/** Goes on with a past conversation, or deletes what is shown of it. */
export function ConversationActions({
  data: { id, projectId, file },
  shown,
  read,
  isWhole,
  onDeleted,
  onReturn,
}: ActionsProps) {
  const { data: projects } = useProjects();
  const { attempt, isRunning } = useAttempts();
  const project =
    projects?.find(({ id }) => id === projectId) ?? (file && projects && findProjectOf(projects, file));

  const isWithLumora = isLumoraChat(id);
  /** Lumora can read her own chats, and shows them in her panel, for as long as their files are there. */
  const isLumoraFile = isWhole && isWithLumora;
  async function deleteRest(): Promise<void> {
    if (isLumoraFile) await sendJson('DELETE', `${CONVERSATIONS_PATH}/${id}`).catch(unlessGone);
    const nodeIds = shown.flatMap((message) => message.nodeIds ?? []);
    await takeFromCanvases((each) => each.primaryGraphId === id || (!!file && isMadeOf(each, file)), nodeIds);
  }

  const remove = (isForGood: boolean) =>
    attempt('It was not deleted', async () => {
      const ids = [...new Set(shown.flatMap(({ ids }) => ids))];
      const subject = isWhole ? 'The conversation' : 'What was said that day';
      if (!isForGood) await archiveMemories(ids, subject, onReturn);
      else if (!(await deleteForGood(ids, subject, deleteRest))) return;
      onDeleted();
      // Of an import, the list of its chats tells as well.
      await reloadAnswers('/api/past-conversations', SOURCES_PATH, CONVERSATIONS_PATH);
    });

  return (
    <>
      {project || isWithLumora ? (
        <Button
          size="small"
          isBusy={isRunning('open')}
          onClick={() =>
            attempt(
              'The project could not be opened',
              async () => {
                if (project) await showLaterMessages(project);
                openMessage({ id, projectId: project?.id }, read);
              },
              'open',
            )
          }
        >
          <MessagesSquare /> {isWithLumora ? 'Open with Lumora' : 'Open conversation'}
        </Button>
      ) : (
        file && (
          <Button
            size="small"
            isBusy={isRunning('continue')}
            onClick={() => attempt('It could not be continued', () => continueConversation(file), 'continue')}
          >
            <Waypoints /> Continue it
          </Button>
        )
      )}
      <Menu
        align="end"
        trigger={
          <IconButton
            label={isWhole ? 'Delete this conversation' : 'Delete what is shown here'}
            size="small"
            isBusy={isRunning()}
          >
            <Trash2 />
          </IconButton>
        }
        entries={[
          ...(isLumoraFile
            ? []
            : [
                {
                  label: 'Move to the archive',
                  icon: <Archive />,
                  title: 'It leaves your memory. You can bring it back',
                  onSelect: () => void remove(false),
                },
              ]),
          { label: 'Delete for good…', icon: <Trash2 />, isDanger: true, onSelect: () => void remove(true) },
        ]}
      />
    </>
  );
}

function unlessGone(error: unknown): void {
  if (!(error instanceof ApiError && error.status === 404)) throw error;
}
