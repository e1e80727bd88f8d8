import { Trash2, Waypoints } from 'lucide-react';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { raise } from '#lib/window/window-events.js';
import type { ConversationText, PastMessage } from '#shared/memory/past-conversations.js';
import { archiveMemories } from '../../archived-memories/change-archive.js';
import { useProjects } from '../../projects/project-list.js';
import { convertFileToProject } from '../files/project-actions.js';

type ActionsProps = {
  data: ConversationText;
  shown: PastMessage[];
  /** Where the user reads: the canvas begins there. */
  read: PastMessage | undefined;
  isWhole: boolean;
  onDeleted: () => void;
};

/** Goes on with a past conversation, or deletes what is shown of it. */
export function ConversationActions({
  data: { projectId, file },
  shown,
  read,
  isWhole,
  onDeleted,
}: ActionsProps) {
  const { data: projects } = useProjects();
  const { attempt, isRunning } = useAttempts();
  const project = projects?.find(
    ({ id, source, originalFile }) =>
      id === projectId || (file && source === file.source && originalFile === file.filename),
  );

  const remove = () =>
    attempt('It was not deleted', async () => {
      const ids = [...new Set(shown.flatMap(({ ids }) => ids))];
      await archiveMemories(
        ids,
        isWhole ? 'The conversation is deleted.' : 'What was said that day is deleted.',
      );
      onDeleted();
      await reloadAnswers('/api/past-conversations');
    });

  return (
    <>
      {project ? (
        <Button
          size="small"
          onClick={() =>
            raise('kestrelbay:open-project-graph', { projectId: project.id, message: read?.text })
          }
        >
          <Waypoints /> Open on the canvas
        </Button>
      ) : (
        file && (
          <Button
            size="small"
            isBusy={isRunning('continue')}
            onClick={() =>
              attempt(
                'It could not be continued',
                () => convertFileToProject(file.filename, file),
                'continue',
              )
            }
          >
            <Waypoints /> Continue it
          </Button>
        )
      )}
      <IconButton
        label={isWhole ? 'Delete this conversation' : 'Delete what is shown here'}
        size="small"
        isBusy={isRunning()}
        onClick={remove}
      >
        <Trash2 />
      </IconButton>
    </>
  );
}
