/*
 * Turns the data of a profile node into a list of sections, each with a title, an icon, an
 * optional count and ready-made content. All candidates are built first, and those with nothing to
 * show are filtered out at the end. The helpers at the bottom write bullet lines and the "+N more"
 * note for lists that are cut short.
 */
import {
  Activity,
  BrainCircuit,
  Gem,
  KeyRound,
  type LucideIcon,
  MessagesSquare,
  ScrollText,
  SlidersHorizontal,
  Wrench,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { formatDay } from '#lib/words/format-times.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { ContextProfileData } from './context-profile-data.js';
import { FactList } from './fact-list.js';
import { toWords } from './profile-texts.js';

/**
 * Limits the content only; the count in the heading stays whole. With 7 conversations the heading
 * says 7, five are listed and "+2 more" follows.
 */
const SHOWN_CONVERSATIONS = 5;
/**
 * Works like the limit above: 10 keystones give eight bullets and "+2 more".
 */
const SHOWN_KEYSTONES = 8;

/**
 * What a caller needs to draw one section. Open or shut is not part of it, so the caller has to
 * keep that, for instance by key.
 */
export type ProfileSection = {
  /**
   * Must differ from section to section, since it tells them apart.
   */
  key: string;
  title: string;
  icon: LucideIcon;
  /** The section of the stored profile whose age counts. */
  freshnessOf?: string;
  /**
   * Decides whether the section survives the final filter, so in the returned list it is true
   * throughout.
   */
  isShown: boolean;
  count?: number;
  content: ReactNode;
};

/** The parts of the profile that have something to tell. */
export function listProfileSections(data: ContextProfileData): ProfileSection[] {
  // Missing parts become empty objects because the content of every section is built below, even
  // of those that are dropped afterwards.
  const { identity = {}, surface = {}, profile = {}, dynamicContext = {}, interactionPrefs = {} } = data;
  // Missing metadata counts as having no profile.
  const hasProfile = data.contextMetadata?.hasProfile ?? false;
  // The local tools is an object even if the profile has none. That is why the tools section tests
  // profile.tools itself when it decides whether to show.
  const { tools = {}, communicationStyle = {}, workingPatterns = {} } = profile;
  const values = listOf(profile.values);
  const domains = listOf(profile.domains);
  // The order matters: the section reads these lists by position, 0 for development tools, 1 for
  // platforms and 2 for custom tools. Its count adds them up, so 2, 1 and 0 entries give 3.
  const toolLists = [tools.development_tools, tools.platforms_used, tools.custom_tools].map(listOf);
  const conversations = surface.conversationSummaries ?? [];
  const keystones = surface.keystoneBullets ?? [];
  // The order here is the order of the result, as filtering keeps it. Conversations and keystones
  // name no freshnessOf, so they give no stored section whose age could be looked up.
  const sections: ProfileSection[] = [
    {
      key: 'aiSummary',
      title: 'AI Summary',
      icon: ScrollText,
      freshnessOf: 'core_profile',
      isShown: Boolean(identity.aiSummary),
      content: <MarkdownLite text={identity.aiSummary} />,
    },
    {
      key: 'dynamic',
      title: 'Dynamic Context',
      icon: Activity,
      freshnessOf: 'dynamic_context',
      isShown: hasProfile,
      content: (
        <FactList
          facts={[
            ['Focus:', dynamicContext.todayFocus],
            ['Mode:', dynamicContext.workMode],
            ['Blockers:', toLines(dynamicContext.currentBlockers)],
            ['Milestones:', toLines(dynamicContext.nextMilestones)],
            ['Updated:', formatDay(dynamicContext.lastUpdated)],
          ]}
        />
      ),
    },
    {
      key: 'prefs',
      title: 'Interaction Preferences',
      icon: SlidersHorizontal,
      freshnessOf: 'interaction_preferences',
      isShown: hasProfile,
      content: (
        <FactList
          facts={[
            ['Format:', interactionPrefs.formatPref],
            ['Autonomy:', interactionPrefs.autonomyLevel],
            ['Tone:', interactionPrefs.tone],
            ['Uncertainty:', interactionPrefs.uncertaintyHandling],
            ['Debug:', interactionPrefs.debuggingStyle],
          ]}
        />
      ),
    },
    {
      key: 'tools',
      title: 'Tools & Workflows',
      icon: Wrench,
      freshnessOf: 'tools_and_workflows',
      isShown: hasProfile && profile.tools !== undefined,
      count: toolLists.flat().length,
      content: (
        <FactList
          facts={[
            ['Dev Tools:', toolLists[0]?.join(', ')],
            ['Platforms:', toolLists[1]?.join(', ')],
            ['Custom:', toolLists[2]?.join(', ')],
          ]}
        />
      ),
    },
    {
      key: 'values',
      title: 'Values & Expertise',
      icon: Gem,
      freshnessOf: 'values_and_priorities',
      isShown: hasProfile,
      count: values.length + domains.length,
      content: (
        <FactList
          facts={[
            ['Domains:', domains.join(', ')],
            ['Values:', values.join('; ')],
          ]}
        />
      ),
    },
    {
      key: 'style',
      title: 'Working Style',
      icon: BrainCircuit,
      freshnessOf: 'working_patterns',
      isShown: Boolean(communicationStyle.tone || workingPatterns.approach),
      content: (
        <FactList
          facts={[
            ['Approach:', toWords(workingPatterns.approach)],
            ['Tone:', toWords(communicationStyle.tone)],
            ['Notes:', workingPatterns.notes],
          ]}
        />
      ),
    },
    {
      key: 'conversations',
      title: 'Recent Conversations',
      icon: MessagesSquare,
      isShown: conversations.length > 0,
      count: conversations.length,
      content: (
        <>
          {conversations.slice(0, SHOWN_CONVERSATIONS).map(({ title, recap }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: titles may repeat
            <div key={index} className="break-words">
              <p className="font-medium text-ink">{title}</p>
              <p className="line-clamp-4 whitespace-pre-wrap text-xs">{recap}</p>
            </div>
          ))}
          <RestCount count={conversations.length - SHOWN_CONVERSATIONS} />
        </>
      ),
    },
    {
      key: 'keystones',
      title: 'Keystones',
      icon: KeyRound,
      isShown: keystones.length > 0,
      count: keystones.length,
      content: (
        <>
          <p className="whitespace-pre-wrap break-words">
            {toLines(keystones.slice(0, SHOWN_KEYSTONES)).trim()}
          </p>
          <RestCount count={keystones.length - SHOWN_KEYSTONES} />
        </>
      ),
    },
  ];
  // The conditions differ on purpose of content: dynamic context, preferences and values need only
  // a stored profile, tools need their own record as well, and the rest follow their own data.
  // Working Style looks at tone and approach alone, so notes by themselves do not bring it up.
  return sections.filter(({ isShown }) => isShown);
}

/**
 * Takes the difference as it comes, even below zero: 3 conversations with a limit of 5 give -2,
 * the comparison is false, and React draws nothing for false.
 */
function RestCount({ count }: { count: number }) {
  return count > 0 && <p className="text-ink-faint">+{count} more</p>;
}

/** Each item on a line of its own, below what stands before the list. */
function toLines(items: unknown): string {
  // The line break stands before each item, so a label can precede the list: "a" and "b" give "\n-
  // a\n- b". Keystones have no label and trim the first break away. An empty list gives an empty
  // text.
  return listOf(items)
    .map((item) => `\n- ${item}`)
    .join('');
}
