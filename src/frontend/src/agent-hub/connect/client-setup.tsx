/*
 * Lays out one client's `McpClientConfig` as steps from top to bottom, leaving out those for which
 * the config has no text. What leads depends on two things: whether Claude Code can be registered
 * by a button, and whether there is an `aiInstallHint`. With a hint, the snippet to copy comes
 * first and the manual one moves down; without it, the manual snippet stands above the
 * instructions. The mode of that snippet belongs to the dialog and is only passed through.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { Code } from '#lib/ui/code.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { Notice } from '#lib/ui/notice.js';
import type { McpClientConfig } from '#shared/agents/mcp-client-config.js';
import { CodeBox } from './code-box.js';
import { ConfigSnippet, type SnippetMode } from './config-snippet.js';
import { RegisterButton, useClaudeCode } from './register-button.js';

/**
 * Shared by the copy buttons of all the steps, the one inside `ConfigSnippet` included.
 */
const COPIED_MS = 1500;

type ClientSetupProps = {
  config: McpClientConfig;
  /**
   * Held by the dialog, which renders this component only while it has a config. State kept in
   * here would be lost each time another client or name is being loaded.
   */
  mode: SnippetMode;
  onModeChange: (mode: SnippetMode) => void;
};

/** The steps from here to a connected client. */
export function ClientSetup({ config, mode, onModeChange }: ClientSetupProps) {
  // This `client` is the kind of client the config was made for. Inside `config.commands.map` the
  // same name means the client of that one command.
  const { client, absoluteConfigPath, shorthandPath, aiInstallHint, entrySnippet, targetShapePreview } =
    config;
  // The hook has to stand before the `&&`. The other way round it would run only for
  // `claude-code`, and React needs the same hooks on every render.
  const canConnectItself = useClaudeCode().isInstalled && client === 'claude-code';
  // Built once and placed at one of two spots below, which exclude each other through
  // `aiInstallHint`. As a last resort its copy button is secondary, so that it does not compete
  // with the easier way.
  const snippet = (
    <ConfigSnippet
      {...{ config, mode, onModeChange }}
      copiedForMs={COPIED_MS}
      isLastResort={Boolean(aiInstallHint)}
    />
  );
  // The primary look goes to the easiest way at hand. For an installed but unconnected Claude Code
  // that is "Connect now", and "Copy snippet" steps back to secondary. The location of the config
  // file is left out for `generic`, and the alias where it would only repeat the absolute path.
  return (
    <>
      {canConnectItself && <RegisterButton />}
      {config.commands.map(({ client, command }) => (
        <Captioned
          key={client}
          title={client}
          actions={<CopyButton label="Copy command" text={command} copiedForMs={COPIED_MS} />}
        >
          <CodeBox text={command} />
        </Captioned>
      ))}
      {aiInstallHint && entrySnippet && (
        <Captioned
          title="Easy install · recommended"
          actions={
            <CopyButton
              look={canConnectItself ? 'secondary' : 'primary'}
              label="Copy snippet"
              text={entrySnippet}
              copiedForMs={COPIED_MS}
            />
          }
        >
          <p className="mb-2 text-ink-soft text-sm">{aiInstallHint}</p>
          <CodeBox text={entrySnippet} />
        </Captioned>
      )}
      {absoluteConfigPath && client !== 'generic' && (
        <Captioned
          title="Config file location"
          actions={<CopyButton text={absoluteConfigPath} copiedForMs={COPIED_MS} />}
        >
          <Code>{absoluteConfigPath}</Code>
          {shorthandPath && shorthandPath !== absoluteConfigPath && (
            <p className="mt-1 text-ink-faint text-xs">
              Alias: <Code>{shorthandPath}</Code>
            </p>
          )}
        </Captioned>
      )}
      {/* What the user came to copy is in sight. Where there is an easier way, this one is the last resort. */}
      {!aiInstallHint && snippet}
      <Captioned title={aiInstallHint ? 'Manual setup · advanced' : 'Setup instructions'}>
        <p className="whitespace-pre-wrap break-words text-ink-soft text-sm">{config.instructions}</p>
      </Captioned>
      {targetShapePreview && (
        <Captioned title="What the file should look like after editing">
          <CodeBox text={targetShapePreview} />
        </Captioned>
      )}
      {aiInstallHint && snippet}
      {config.studioSnippet && (
        <Captioned
          title="Let it work on the canvas, too"
          actions={<CopyButton label="Copy entry" text={config.studioSnippet} copiedForMs={COPIED_MS} />}
        >
          <p className="mb-2 text-ink-soft text-sm">
            With this second entry beside the first, your assistant can draw on the open canvas, log decisions
            and ask other models. You see what it did under Activity.
          </p>
          <CodeBox text={config.studioSnippet} />
        </Captioned>
      )}
      {config.archiveSnippet && (
        <Captioned
          title="Let it search while Kestrelbay is closed"
          actions={<CopyButton label="Copy entry" text={config.archiveSnippet} copiedForMs={COPIED_MS} />}
        >
          <p className="mb-2 text-ink-soft text-sm">
            One more entry, which finds exact words in the memories and documents of this profile and changes
            nothing. Activity does not list what it reads.
          </p>
          <CodeBox text={config.archiveSnippet} />
        </Captioned>
      )}
      <p className="text-ink-faint text-xs">
        Bridge path: <Code>{config.bridgePath}</Code>
      </p>
      <Notice tone="warning">
        <strong className="font-medium text-ink">Kestrelbay must be running</strong> whenever this AI client
        tries to query your knowledge base. Consider leaving it open in the system tray.
      </Notice>
    </>
  );
}
