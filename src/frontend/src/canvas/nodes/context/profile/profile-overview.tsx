/*
 * Shows the short form of a profile: name and profession, focus, today's mode, the micro prompt
 * and, where needed, a notice. Each part depends on its own piece of the node data, so a
 * half-filled profile shows just what it has. The closing notices exclude one another: a failed
 * load shows the alert, and the invitation to create a profile appears only when nothing is known
 * and no load is running or has failed.
 */
import { Badge } from '#lib/ui/badge.js';
import { copyText } from '#lib/window/copy-text.js';
import { openView } from '#lib/window/navigation.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ContextProfileData } from './context-profile-data.js';

/**
 * A mode that is missing here gets the tone "good", so a new mode still shows a badge: "focus"
 * gives "info", while "review" would give "good".
 */
const MODE_TONES: Record<string, 'info' | 'local'> = { focus: 'info', explore: 'local' };

/** What of the profile is always in sight. */
export function ProfileOverview({ data }: { data: ContextProfileData }) {
  // The defaults stand in for undefined only. They let the lines below read fields of identity and
  // dynamicContext without checking for the objects first.
  const { identity = {}, dynamicContext = {}, microRendering, contextMetadata, status, showDetails } = data;
  // Either of the two is enough to open the row; the badge needs workMode, and the text beside it
  // stays blank without todayFocus.
  const { workMode, todayFocus } = dynamicContext;
  // What was said in the set-up is there before any profile.
  const isKnown = Boolean(contextMetadata?.hasProfile || identity.name || identity.profession);
  return (
    <div className="flex flex-col gap-2">
      <div>
        <p className="break-words font-medium">
          {identity.name || (contextMetadata?.hasProfile ? 'Your profile' : 'No profile')}
          {identity.profession && <span className="font-normal text-ink-soft"> - {identity.profession}</span>}
        </p>
        {identity.primaryFocus && <p className="break-words text-ink-soft">Focus: {identity.primaryFocus}</p>}
      </div>
      {(workMode || todayFocus) && (
        <p className="flex items-baseline gap-2">
          {workMode && <Badge tone={MODE_TONES[workMode] ?? 'good'}>{workMode}</Badge>}
          <span className="min-w-0 break-words">{todayFocus}</span>
        </p>
      )}
      {microRendering && (
        <section className="rounded-md bg-ground px-2.5 py-1.5">
          <header className="flex items-center justify-between text-ink-faint text-xs">
            <h4>Micro Prompt ({estimateTokens(microRendering)}tkn)</h4>
            <NodeButton look="quiet" onClick={() => void copyText(microRendering)}>
              Copy
            </NodeButton>
          </header>
          {showDetails && (
            <p className="mb-1 max-h-[6em] overflow-hidden whitespace-pre-wrap break-words text-ink-soft text-xs">
              {microRendering}
            </p>
          )}
        </section>
      )}
      {status === 'error' && (
        <p role="alert" className="text-bad">
          The profile could not be loaded.
        </p>
      )}
      {!isKnown && status !== 'loading' && status !== 'error' && (
        <div className="flex items-center justify-between gap-3 text-ink-soft">
          No profile yet. Use the Profile page to create one.
          <NodeButton onClick={() => openView('contextProfile')}>Open Profile</NodeButton>
        </div>
      )}
    </div>
  );
}
