/*
 * Shows the manual snippet in one of two forms, the whole file or a single entry, with a hint and
 * a copy button that follow the chosen mode. The mode is controlled from outside. The switch
 * appears only where the config allows the full file; elsewhere the dialog turns `full` into
 * `entry`.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { Choice } from '#lib/ui/choice.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import type { McpClientConfig } from '#shared/agents/mcp-client-config.js';
import { CodeBox } from './code-box.js';

/** Whether the client's file is written anew, or gets one more entry. */
export type SnippetMode = 'full' | 'entry';

const MODES: { value: SnippetMode; label: string }[] = [
  { value: 'full', label: 'Full file (empty config)' },
  { value: 'entry', label: 'Entry only (merge into existing)' },
];

/**
 * Typed as a `Record`, so a new `SnippetMode` without a hint does not compile. `MODES` has no such
 * check and must be extended by hand.
 */
const HINTS: Record<SnippetMode, string> = {
  full: 'Use this if your config file is empty or missing. Paste as the entire file content.',
  entry:
    'Add this INSIDE the existing "mcpServers" object in your config file, alongside any existing entries — don\'t wrap it in another "mcpServers" layer. Remember to add a comma separator between entries.',
};

type ConfigSnippetProps = {
  config: McpClientConfig;
  mode: SnippetMode;
  onModeChange: (mode: SnippetMode) => void;
  copiedForMs: number;
  /** There is an easier way above. */
  isLastResort: boolean;
};

export function ConfigSnippet({ config, mode, onModeChange, copiedForMs, isLastResort }: ConfigSnippetProps) {
  // The copy button and the box both take this one value, so what is copied is what is seen. The
  // button is keyed by `mode`: switching mounts a new one, and a "copied" state does not carry
  // over to the other text.
  const snippet = mode === 'full' ? config.fullFileSnippet : config.entrySnippet;
  return (
    <Captioned
      title="Snippet to paste"
      actions={
        <CopyButton
          key={mode}
          look={isLastResort ? 'secondary' : 'primary'}
          text={snippet}
          copiedForMs={copiedForMs}
        />
      }
    >
      {config.allowFullFile && (
        <Choice label="What to paste" isLabelHidden options={MODES} value={mode} onChange={onModeChange} />
      )}
      <p className="my-2 text-ink-soft text-sm">{HINTS[mode]}</p>
      <CodeBox text={snippet} />
    </Captioned>
  );
}
