import { RefreshCw } from 'lucide-react';
import type { ExportBundle, ExportBundleRequest } from '../../../shared/claude-code-export.js';
import { sendJson } from '../lib/api.js';
import { classNames } from '../lib/class-names.js';
import { confirm } from '../lib/confirm.js';
import { getDesktopBridge } from '../lib/desktop-bridge.js';
import { openView } from '../lib/navigation.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { TextArea } from '../lib/ui/field.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { ActionStatusLine } from './action-status-line.js';
import { DriftNote } from './drift-note.js';
import { ExportFacts } from './export-facts.js';
import { McpSection } from './mcp-section.js';
import { PrivacyFilters } from './privacy-filters.js';
import { useActionStatus } from './use-action-status.js';
import { type Filters, useExportPreview } from './use-export-preview.js';

/** The user's context as a file with instructions for Claude Code. */
export function ClaudeCodeExportView() {
  const state = useExportPreview();
  const { meta, mcp, staleness, redactionVocabulary = [], text, error, applied, selected } = state;
  const { isLoading, isRefreshing } = state;
  const bundle = useActionStatus();

  const reload = async (filters: Filters) => {
    const mayReplace =
      !state.isEdited ||
      (await confirm({
        title: 'Replace the text?',
        message: 'The preview is put together anew, without the edits that you have made in it.',
        confirmLabel: 'Replace',
        isDestructive: true,
      }));
    if (mayReplace) await state.load(filters);
  };

  return (
    <Screen
      title="Export for Claude Code"
      description={
        <>
          Generate a personalized <code className="font-mono">CLAUDE.md</code> drawn from this profile's
          identity, keystones, and working preferences. Edit before saving — what you see is what gets
          written.
        </>
      }
      onBack={() => openView('exporters')}
      backLabel="Back to Exporters"
      actions={
        <>
          {meta && (
            <IconButton
              label="Refresh preview"
              title="Re-assemble from current profile state"
              disabled={isRefreshing}
              onClick={() => void reload(applied)}
            >
              <RefreshCw className={classNames(isRefreshing && 'animate-spin')} />
            </IconButton>
          )}
          <Button
            look="primary"
            // Until the filters are applied, the text holds what they are to leave out.
            disabled={!text.trim() || isRefreshing || state.isChanged || bundle.status.kind === 'loading'}
            onClick={() => void bundle.run('Choosing folder…', () => saveBundle(text, bundle.tell))}
          >
            Save bundle to…
          </Button>
        </>
      }
    >
      {state.isChanged ? (
        <p className="text-ink-soft text-sm">Apply the privacy filters first, or reset them.</p>
      ) : (
        bundle.status.kind !== 'idle' && <ActionStatusLine status={bundle.status} />
      )}
      {staleness && <DriftNote staleness={staleness} />}
      {meta && <ExportFacts meta={meta} />}
      {error && (
        <Notice
          tone="bad"
          action={
            <Button size="small" onClick={() => void reload(applied)}>
              Try again
            </Button>
          }
        >
          Couldn't load preview: {error}
        </Notice>
      )}
      {redactionVocabulary.length > 0 && (
        <PrivacyFilters
          state={state}
          vocabulary={redactionVocabulary}
          onApply={() => void reload(selected)}
        />
      )}
      <TextArea
        label="Editor preview — make any edits here before saving."
        hint={meta?.installTarget ? `Install target: ${meta.installTarget}` : undefined}
        placeholder={isLoading ? 'Generating preview…' : 'Markdown will appear here.'}
        disabled={isLoading}
        // What is typed now would be gone with the next answer.
        readOnly={isRefreshing}
        spellCheck={false}
        // `className` styles the frame around the field.
        className="[&_textarea]:min-h-[max(18rem,calc(100vh-34rem))] [&_textarea]:font-mono [&_textarea]:text-xs [&_textarea]:[font-variant-ligatures:none]"
        value={text}
        onChange={({ target }) => state.setText(target.value)}
      />
      {mcp && <McpSection mcp={mcp} onInstalled={() => void state.load(applied, { keepsEdits: true })} />}
      <p className="text-ink-faint text-xs">
        Re-exports use a fence-region pattern: the auto-generated block is wrapped in{' '}
        <code className="font-mono [font-variant-ligatures:none]">
          {'<!-- KESTRELBAY: BEGIN AUTO-GENERATED -->'}
        </code>{' '}
        … <code className="font-mono">END</code> markers, so any hand-edits you add outside the fences survive
        subsequent re-exports.
      </p>
    </Screen>
  );
}

/** Gives what to tell the user, or null when they have chosen no folder. */
async function saveBundle(
  content: string,
  tell: ReturnType<typeof useActionStatus>['tell'],
): Promise<string | null> {
  const bridge = getDesktopBridge();
  if (!bridge?.selectDirectory) throw new Error('Folder picker is only available in the desktop app.');
  const targetPath = await bridge.selectDirectory('Choose where to save the bundle');
  if (!targetPath) return null;
  tell('loading', 'Writing bundle…');
  const answer = await sendJson<ExportBundle>('POST', '/api/export/claude-code/bundle', {
    content,
    targetPath,
  } satisfies ExportBundleRequest);
  if (!answer?.ok) throw new Error('Bundle write failed');
  return `Bundle saved to ${answer.bundlePath} (${answer.files.length} files).`;
}
