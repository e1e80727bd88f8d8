import { Bot, FileText, type LucideIcon, MessageSquare, Wrench } from 'lucide-react';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, mapFamilyNodes } from '#shared/models/catalog.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';

/** How a piece of an answer is introduced; thoughts of some providers stay folded until somebody wants them. */
type SegmentLook = { icon: LucideIcon; label?: string; isFolded?: boolean };

/** All in which the response nodes of the providers differ. */
export type ResponseKind = {
  provider: ChatProvider;
  title: string;
  minWidth: number;
  /** By the type of the segment; all others look like `otherSegments`. */
  segments: Readonly<Record<string, SegmentLook>>;
  otherSegments: SegmentLook;
};

export const RESPONSE_KINDS: Readonly<Record<string, ResponseKind>> = {
  ...mapFamilyNodes('Response', ({ family }, id) => describeResponse(FAMILY_KEYS[id], `${family}:`)),
  claudeResponse: {
    provider: 'claude',
    title: 'Claude:',
    minWidth: 350,
    segments: {
      thought: { icon: PROVIDER_LOOK.claude.icon, isFolded: true },
      action: { icon: Wrench, label: 'Action:' },
      summary: { icon: FileText, label: 'Summary:' },
    },
    otherSegments: { icon: PROVIDER_LOOK.claude.icon },
  },
  geminiResponse: describeResponse('gemini', 'Gemini'),
  lumoraResponse: {
    provider: 'lumora',
    title: 'Lumora',
    minWidth: 300,
    segments: {
      thought: { icon: Bot },
      action: { icon: Wrench },
      summary: { icon: FileText },
    },
    otherSegments: { icon: MessageSquare },
  },
  localChatResponse: {
    provider: 'local',
    title: 'Local',
    minWidth: 340,
    segments: {},
    otherSegments: { icon: PROVIDER_LOOK.local.icon },
  },
};

function describeResponse(provider: ChatProvider, title: string): ResponseKind {
  const { icon, label } = PROVIDER_LOOK[provider];
  return {
    provider,
    title,
    minWidth: 350,
    segments: {
      assistantText: { icon, label: `${label} Response:` },
      toolCall: { icon: Wrench, label: 'Tool Used:' },
    },
    otherSegments: { icon: MessageSquare },
  };
}
