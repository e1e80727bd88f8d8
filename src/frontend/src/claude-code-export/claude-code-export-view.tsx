import { RefreshCw } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { TextArea } from '#lib/ui/field.js';
import { Notice } from '#lib/ui/notice.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { confirm } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { REDACTION_CATEGORIES } from '#shared/exports/redaction-categories.js';
import { BLOCK_BEGIN } from '#shared/texts/generated-block.js';
import { BundleCard } from './bundle-card.js';
import { DriftNote } from './drift-note.js';
import type { Filters } from './export-filters.js';
import { McpSection } from './mcp-section.js';
import { PrivacyFilters } from './privacy-filters.js';
import { useExportPreview } from './use-export-preview.js';

/** What the server calls somebody whose profile has no name. */
const NAMELESS = 'User';

/** The user's context as a file with instructions for Claude Code. */
export function ClaudeCodeExportView() {
  const state = useExportPreview();
  const { meta, mcp, staleness, error, applied, selected, isLoading, isRefreshing } = state;
  // Filters from an earlier visit can be taken back also while no model can apply them.
  const isHeldUp = !meta && error !== null && applied.categories.length > 0;
  const vocabulary = state.redactionVocabulary ?? (isHeldUp ? REDACTION_CATEGORIES : []);

  const reload = async (filters: Filters) => {
    const mayReplace =
      !state.isEdited ||
      (await confirm({
        title: 'Replace the text?',
        message:
          'The generated part is put together anew, without the edits that you have made in it. What you have written above and below it stays.',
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
        meta && (
          <IconButton
            label="Refresh preview"
            title="Re-assemble from current profile state"
            disabled={isRefreshing}
            onClick={() => void reload(applied)}
          >
            <RefreshCw className={classNames(isRefreshing && 'animate-spin')} />
          </IconButton>
        )
      }
    >
      {staleness && <DriftNote staleness={staleness} lastExport={state.lastExport} text={state.text} />}
      {meta?.profileName === NAMELESS && (
        <Notice
          tone="warning"
          action={
            <Button size="small" onClick={() => openView('contextProfile')}>
              Tell your name
            </Button>
          }
        >
          Your profile has no name yet, so the text below speaks of a “{NAMELESS}”.
        </Notice>
      )}
      <BundleCard state={state} />
      {error && (
        <RetryNotice onRetry={() => void reload(applied)}>Couldn't load preview: {error}</RetryNotice>
      )}
      {vocabulary.length > 0 && (
        <PrivacyFilters state={state} vocabulary={vocabulary} onApply={() => void reload(selected)} />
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
        value={state.text}
        onChange={({ target }) => state.setText(target.value)}
      />
      {mcp && <McpSection mcp={mcp} onInstalled={() => void state.load(applied, { keepsEdits: true })} />}
      <p className="text-ink-faint text-xs">
        What you write above and below the generated part stays when you export again. Re-exports use a
        fence-region pattern: the auto-generated block is wrapped in{' '}
        <code className="font-mono [font-variant-ligatures:none]">{BLOCK_BEGIN}</code> …{' '}
        <code className="font-mono">END</code> markers, so any hand-edits you add outside the fences survive
        subsequent re-exports.
      </p>
    </Screen>
  );
}
