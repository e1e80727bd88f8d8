/*
 * Shows how far the import from one service has come, with a way to stop it, and renders nothing
 * while none is running.
 */
import { JobProgress } from '#lib/ui/job-progress.js';
import type { ChatService } from './chat-services.js';
import { useChatImport } from './use-chat-import.js';

/** Shows only while something is imported from the service. */
export function ChatImportProgress({ service }: { service: ChatService }) {
  const { isRunning, isStopping, place, percent, detail, stop } = useChatImport(service);
  // Has to stand after the hook, which React requires to run on every render.
  if (!isRunning) return null;
  return (
    <JobProgress
      title={`Import from ${service.name}`}
      meta={place}
      percent={percent}
      detail={detail}
      onStop={stop}
      isStopping={isStopping}
    />
  );
}
