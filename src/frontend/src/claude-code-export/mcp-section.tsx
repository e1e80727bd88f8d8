import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import { copyText } from '#lib/window/copy-text.js';
import type { ExportMcpEntry, McpInstallation } from '#shared/exports/claude-code-export.js';
import { ActionStatusLine } from './action-status-line.js';
import { useActionStatus } from './use-action-status.js';

const SERVER = 'kestrelbay-external';
const COPIED_MS = 1500;

/** Lets the coding assistant ask Kestrelbay itself. */
export function McpSection({ mcp, onInstalled }: { mcp: ExportMcpEntry; onInstalled: () => void }) {
  const { targetPath, snippet, alreadyRegistered, readError } = mcp;
  const { status, tell, run } = useActionStatus();
  const [isCopied, setIsCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  const copy = async () => {
    if (await copyText(snippet)) setIsCopied(true);
    else tell('error', 'Could not copy to clipboard.');
  };
  const install = async () => {
    const isDone = await run('Merging into ~/.claude.json…', async () => {
      const answer = await sendJson<McpInstallation>('POST', '/api/export/claude-code/install-mcp');
      if (!answer?.ok) throw new Error('MCP install failed');
      return describeInstallation(answer);
    });
    if (isDone) onInstalled();
  };

  return (
    <Card label="MCP Server Entry">
      <div className="flex flex-col gap-4">
        <h2 className="flex flex-wrap items-center gap-3 font-semibold text-base">
          MCP Server Entry
          <Badge tone={alreadyRegistered ? 'good' : 'neutral'}>
            {alreadyRegistered ? 'Already registered' : 'Not registered yet'}
          </Badge>
        </h2>
        <p className="text-ink-soft text-sm">
          Registers <code className="font-mono">{SERVER}</code> in your Claude Code config so it can query
          your live Kestrelbay state. Installing merges into your existing config — other MCP servers you've
          configured stay untouched.
        </p>
        {readError && (
          <Notice tone="bad">
            Couldn't read existing config (will refuse to install until fixed): {readError}
          </Notice>
        )}
        <div className="rounded-md border border-line bg-ground">
          <div className="flex items-center justify-between gap-3 border-line border-b px-3 py-1.5">
            <span className="min-w-0 truncate font-mono text-ink-faint text-xs">{targetPath}</span>
            <Button size="small" onClick={() => void copy()}>
              {isCopied ? <Check className="text-good" /> : <Copy />} {isCopied ? 'Copied' : 'Copy'}
            </Button>
          </div>
          <pre className="overflow-x-auto p-3 font-mono text-xs">{snippet}</pre>
        </div>
        <div className="flex flex-wrap items-center gap-3">
          <Button
            title={
              alreadyRegistered
                ? 'Refresh registration with current paths'
                : 'Merge entry into ~/.claude.json'
            }
            disabled={readError !== null || status.kind === 'loading'}
            onClick={() => void install()}
          >
            {alreadyRegistered ? 'Refresh registration' : 'Install MCP entry'}
          </Button>
          <ActionStatusLine status={status} />
        </div>
        <p className="text-ink-faint text-xs">
          After installing, restart Claude Code to pick up the new server. Kestrelbay must be running for the
          MCP tools to return data.
        </p>
      </div>
    </Card>
  );
}

function describeInstallation({ targetPath, previouslyRegistered, otherServers }: McpInstallation): string {
  const count = otherServers?.length ?? 0;
  const others = count > 0 ? ` (${count} other server${count === 1 ? '' : 's'} preserved)` : '';
  return `${SERVER} ${previouslyRegistered ? 're-registered' : 'registered'} in ${targetPath}${others}.`;
}
