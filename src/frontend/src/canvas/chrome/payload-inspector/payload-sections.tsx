import { BookOpen, Braces, Brain, FileCode, MessagesSquare, Wrench } from 'lucide-react';
import { countOf } from '#lib/words/count-of.js';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import { textOf } from '#shared/values/unknown-values.js';
import { InspectorSection } from './inspector-section.js';
import { roleColor } from './layer-colors.js';
import { MemorySection } from './memory-section.js';
import { PayloadBadge } from './payload-badge.js';
import { PayloadJson, PayloadText } from './payload-text.js';

const NOT_WIRED =
  'Of this request, only what stands above was kept. This route hasn’t been wired to capture the full SDK body yet. When it is, the actual outbound JSON appears here verbatim — every field, every value, no curation. The metadata fields above (provider, model, tools, etc.) still surface the most-relevant headers in the meantime.';

export function PayloadSections({ memory, request }: PayloadInspection) {
  const { piecesCount = 0, pieces = [], totalTokenEstimate = 0, systemMessage } = memory ?? {};
  const { messagesCount = 0, messages = [], toolCount = 0, toolNames = [], toolMode } = request ?? {};
  return (
    <>
      <InspectorSection
        icon={Brain}
        title="Memory Context"
        accent="text-sun"
        summary={
          memory?.skipped
            ? 'skipped'
            : `${countOf(piecesCount, 'layer')}, ~${totalTokenEstimate.toLocaleString()} tokens`
        }
      >
        {memory && <MemorySection memory={memory} />}
      </InspectorSection>
      <InspectorSection
        icon={BookOpen}
        title="System Prompt"
        accent="text-ink-faint"
        summary={systemMessage ? `${systemMessage.length.toLocaleString()} chars` : 'none'}
      >
        {systemMessage ? <PayloadText text={systemMessage} maxHeight={200} /> : 'No system message injected'}
      </InspectorSection>
      <InspectorSection
        icon={MessagesSquare}
        title="Conversation History"
        accent="text-info"
        summary={countOf(messagesCount, 'message')}
      >
        <ol className="flex flex-col gap-1">
          {messages.map(({ role, contentPreview, contentLength }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: messages are known by their place only
            <li key={index} className="flex items-center gap-2">
              <PayloadBadge
                text={(textOf(role) || 'unknown').toUpperCase()}
                color={roleColor(textOf(role))}
              />
              <span className="min-w-0 flex-1 truncate">{contentPreview}</span>
              {typeof contentLength === 'number' && (
                <span className="shrink-0 text-ink-faint text-xs">{contentLength.toLocaleString()}c</span>
              )}
            </li>
          ))}
        </ol>
      </InspectorSection>
      <InspectorSection
        icon={Wrench}
        title="Tool Definitions"
        accent="text-good"
        summary={`${countOf(toolCount, 'tool')}${toolMode ? ` (${toolMode})` : ''}`}
      >
        <ul className="flex flex-wrap gap-1">
          {toolNames.toSorted().map((name) => (
            <li key={name} className="rounded-sm bg-raised px-1.5 font-mono text-xs leading-5">
              {name}
            </li>
          ))}
        </ul>
      </InspectorSection>
      <InspectorSection
        icon={Braces}
        title="Raw Memory Bundle"
        accent="text-local"
        summary={pieces.length > 0 ? `${countOf(pieces.length, 'layer')} (full JSON)` : 'no bundle captured'}
      >
        {memory ? <PayloadJson value={memory} maxHeight={320} /> : 'No bundle captured yet.'}
      </InspectorSection>
      <InspectorSection
        icon={FileCode}
        title="Raw Request Body"
        accent="text-local"
        summary={
          request?.rawBody
            ? `${request.provider} — actual outbound JSON`
            : 'not captured for this provider yet'
        }
      >
        {request?.rawBody ? <PayloadJson value={request.rawBody} maxHeight={420} /> : NOT_WIRED}
      </InspectorSection>
    </>
  );
}
