import type { DebugLog } from '#base/debug-log.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { describeKeystones } from '../../../memory/bundle/keystone-layers.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { LumoraTools } from '../../../utils/assistant/lumora-tools/tool-types.js';
import { buildRecallGuidance } from '../../../utils/models/chat/recall-guidance.js';
import { describeApp } from '../../../utils/models/chat/system-anchor.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import { createIdentitySection } from './identity-section.js';
import { VIEW_DESCRIPTIONS } from './view-descriptions.js';
import { VIEW_GUIDANCE } from './view-guidance.js';

type PromptOptions = Pick<RouteContext, 'keystoneIndexUtils' | 'getKeystoneBaseDir'> & {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
  lumoraTools: Pick<LumoraTools, 'toolPlaces'>;
};

type Place = { currentView?: string; tools: readonly ToolDefinition[] };

const MESSAGE_NOTE =
  "Each message of the user begins with a line in square brackets, which the app adds: when it was sent, by the user's clock, and on which view, followed by what that view told about itself. The newest one says what time it is and where the user is now. Ground recency, deadlines and questions about the current year in it. The chat panel shows your name and the time above each reply, so never begin one with such a line, nor with `[timestamp] [Lumora]:`.";

const KEYSTONE_POINT =
  "**6. If it should be bedrock, offer to make it a keystone.** When you find yourself searching for a fact that you ought simply to know (the name of the user's partner or pet, a core relationship, a standing preference), that fact belongs in a keystone and not in retrieval: keystones are loaded into every conversation, while memory search is the fallback for everything that is not bedrock. Offer to draft a keystone proposal, factual and sparse, for the user to approve, so that the next time does not depend on a lucky query. Do not record people or sensitive facts from retrieved fragments alone: confirm with the user first, above all where a wrong record would hurt.";

/**
 * What the assistant is told at the head of every request. It holds neither the time nor anything else that changes with
 * each message, so that the providers know it from the request before and bill a fraction.
 */
export function createSystemPrompt(options: PromptOptions) {
  const assembleLumoraIdentity = createIdentitySection(options);

  return async function buildSystemPrompt({ currentView, tools }: Place): Promise<string> {
    return [
      MESSAGE_NOTE,
      await assembleLumoraIdentity(),
      ...(await listUserKeystones()),
      buildMemoryDiscipline(tools),
      buildViewStanza({ currentView, tools }, options.lumoraTools),
    ].join('\n\n');
  };

  /** Someone who has told that they are allergic counts on every answer. */
  async function listUserKeystones(): Promise<string[]> {
    try {
      const keystones = await describeKeystones(options);
      return keystones ? [`### What You Know About the User\n${keystones.replace(/^## /gm, '#### ')}`] : [];
    } catch {
      options.debugLog('[lumora-global] the keystones could not be read');
      return [];
    }
  }
}

function buildMemoryDiscipline(tools: readonly ToolDefinition[]): string {
  const toolsAvailable = tools.length > 0;
  const guidance = buildRecallGuidance({
    surface: 'global',
    toolsAvailable,
    offeredTools: tools,
    tools: { globalChats: 'search_global_chats' },
  });
  return toolsAvailable ? `${guidance}\n\n${KEYSTONE_POINT}` : guidance;
}

function buildViewStanza(place: Place, { toolPlaces }: PromptOptions['lumoraTools']): string {
  const [line, ...guidance] = describeView(place);
  return [
    '### Current View',
    line,
    '',
    describeApp(place.tools),
    // She would otherwise deny what she can do there.
    `Some of your tools come with their screens: ${toolPlaces.join(', ')}. When a request needs one that you do not have here, tell the user which screen to open, and that you can do it there.`,
    ...guidance,
  ].join('\n');
}

/** What the assistant is told of a screen, line by line, with how to work there as far as she has the tools for it. */
export function describeView({ currentView = 'unknown', tools }: Place): string[] {
  const view = ownValue(VIEW_DESCRIPTIONS, currentView);
  const guidance = (ownValue(VIEW_GUIDANCE, currentView) ?? []).filter(({ tool }) =>
    tools.some(({ name }) => name === tool),
  );
  return [
    view
      ? `The user is on **${view.name}**: ${view.description}`
      : `The user is on the view \`${currentView}\` (no description catalogued — ask them if you need more context).`,
    ...guidance.flatMap(({ heading, text }) => ['', heading, text]),
  ];
}
