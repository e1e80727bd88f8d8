import { copyMarkdown } from '#lib/markdown/copy-markdown.js';
import { GrowingRoom } from '../../kit/answer/growing-room.js';
import { ContinueChainBar } from '../../kit/continue-chain-bar.js';
import { CopyButton } from '../../kit/copy-button.js';
import { NodeBody } from '../../kit/node-body.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { NodeNotice } from '../../kit/node-notice.js';
import { NodeShell } from '../../kit/node-shell.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { Answer } from './answer.js';
import { LocalAnswer } from './local-answer.js';
import { LocalLogs } from './local-logs.js';
import { ResponseHeader } from './response-header.js';
import { RESPONSE_KINDS } from './response-kinds.js';

/** What a model answered, while it answers and afterwards. */
export function ChatResponseNode({ id, type, data, selected }: CanvasNodeProps<ChatResponseData>) {
  const kind = RESPONSE_KINDS[type]!;
  const isLocal = kind.provider === 'local';
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={PROVIDER_LOOK[kind.provider]}
      minWidth={kind.minWidth}
      isTalk
      minHeight={100}
      isStreaming={data.streamStatus === 'streaming'}
    >
      <ResponseHeader kind={kind} data={data} />
      {data.streamStatus === 'error' && data.error && (
        <p
          role="alert"
          className="nodrag cursor-text select-text break-words bg-bad/15 px-3 py-2 text-bad text-sm"
        >
          {data.error}
        </p>
      )}
      {(data.content || !data.notice) && (
        <NodeBody isWhole>
          {/* The application may have ended while it grew. */}
          <GrowingRoom
            isGrowing={data.streamStatus === 'streaming' && data.segments?.at(-1)?.isGrowing === true}
          >
            {isLocal ? (
              <LocalAnswer nodeId={id} data={data} />
            ) : (
              <Answer nodeId={id} kind={kind} data={data} />
            )}
          </GrowingRoom>
          {data.streamStatus === 'canceled' && !data.isWhole && (
            <p className="text-ink-faint text-sm">Stopped here.</p>
          )}
          {/* Who reads the end of a long text does not see the banner. */}
          {data.streamStatus === 'error' && data.error && data.content && (
            <p className="text-ink-faint text-sm">Broken off here.</p>
          )}
        </NodeBody>
      )}
      <NodeNotice text={data.notice} />
      {isLocal ? (
        <LocalLogs data={data} />
      ) : (
        <ContinueChainBar
          nodeId={id}
          currentProvider={kind.provider}
          isStreaming={data.streamStatus === 'streaming'}
        >
          {data.content && (
            <CopyButton label="Copy answer" copiedLabel="Copied" text={data.content} copy={copyMarkdown} />
          )}
        </ContinueChainBar>
      )}
    </NodeShell>
  );
}
