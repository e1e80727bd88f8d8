import { Screen } from '#lib/ui/screen.js';
import { openView } from '#lib/window/navigation.js';
import { ArchiveList } from './archive-list.js';

/** What the Dream Cycle has set aside, to be brought back or deleted. */
export function ArchivedMemoriesView() {
  return (
    <Screen
      title="Archived Memories"
      description="What was set aside, and why. No search finds it until you restore it."
      onBack={() => openView('tasks')}
      backLabel="Back to Background Tasks"
    >
      <ArchiveList />
    </Screen>
  );
}
