/*
 * Lays out the import screen: what is under way at the top, the tabs for starting something below.
 * The progress views stand outside the tabs, so an import begun in one stays in sight under
 * another, and their container is hidden while it is empty. The chat services are drawn twice from
 * one list, as progress and as tabs, so an entry added there appears in both places. The other
 * sources are set down by hand and need both parts written here. Cursor has two progress views,
 * since its chats are followed as a job and its logs as a work list.
 */
import { ErrandProgress } from '#lib/ui/errand-progress.js';
import { Screen } from '#lib/ui/screen.js';
import { Tabs } from '#lib/ui/tabs.js';
import { ChatImport } from './chat-import.js';
import { ChatImportProgress } from './chat-import-progress.js';
import { CHAT_SERVICES } from './chat-services.js';
import { useChosenTab } from './chosen-tab.js';
import { ClaudeCodeImport } from './claude-code/claude-code-import.js';
import { CursorImport } from './cursor/cursor-import.js';
import { cursorImports } from './cursor/cursor-imports.js';
import { DocumentImport } from './documents/document-import.js';
import { documentImports } from './documents/document-imports.js';
import { JobImportProgress } from './job-import-progress.js';
import { useMarkdownImport } from './notes/markdown-imports.js';
import { notebookImports } from './notes/notebook-imports.js';
import { NotesImport } from './notes/notes-import.js';
import { WorkProgress } from './work-progress.js';
import { XImport } from './x/x-import.js';
import { XImportProgress } from './x/x-import-progress.js';

/** Brings in what the user has elsewhere: conversations, documents and notes. */
export function IngestionView() {
  // The chosen tab lies in a shared store and not in the state of this component, so it is still
  // known when the user comes back to the screen. A click on a tab writes to the store, which
  // draws the screen again.
  const { tab } = useChosenTab();
  // Called once, here, and handed to both the progress above and the notes tab, so that the two
  // speak of the same import. It also stays in use while another tab is open.
  const markdown = useMarkdownImport();
  return (
    <Screen
      title="Import"
      description="Bring in what you have said and written elsewhere. It is kept on this computer, and your models can remember it."
    >
      <div className="flex flex-col gap-3 empty:hidden">
        {CHAT_SERVICES.map((service) => (
          <ChatImportProgress key={service.id} service={service} />
        ))}
        <WorkProgress title="Adding documents" list={documentImports} />
        <ErrandProgress
          errand={markdown}
          title="Importing notes"
          detail={markdown.detail}
          percent={markdown.percent}
        />
        <WorkProgress title="Keeping notebooks" list={notebookImports} />
        <JobImportProgress title="Import from Claude Code" jobType="import-claude-code" noun="sessions" />
        <JobImportProgress title="Import from Cursor" jobType="import-cursor-db" noun="chats" />
        <WorkProgress title="Import of Cursor’s logs" list={cursorImports} />
        <XImportProgress />
      </div>
      <Tabs
        label="What to import"
        current={tab}
        onChange={(chosen) => useChosenTab.setState({ tab: chosen })}
        tabs={[
          ...CHAT_SERVICES.map((service) => ({
            id: service.id,
            label: service.name,
            content: <ChatImport service={service} />,
          })),
          { id: 'documents', label: 'Documents', content: <DocumentImport /> },
          { id: 'notes', label: 'Notes', content: <NotesImport markdown={markdown} /> },
          { id: 'claude-code', label: 'Claude Code', content: <ClaudeCodeImport /> },
          { id: 'cursor', label: 'Cursor', content: <CursorImport /> },
          { id: 'x', label: 'X', content: <XImport /> },
        ]}
      />
    </Screen>
  );
}
