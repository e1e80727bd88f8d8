import { isRecord } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '../records/memory-entry.js';

/** A compact picture of the user, drawn from the memory store. */
export type SurfaceContext = {
  userProfile: {
    identity: string;
    /** Newest activity first. */
    recentProjects: ProjectSummary[];
    keyPreferences: Preference[];
    workingMemory: StoredEntry[];
  };
  activeSession: {
    /** The id of the project that was worked on last. */
    currentProject?: string;
    recentTools: string[];
    conversationThread?: ConversationThread;
    contextHints: string[];
  };
  metadata: {
    lastUpdated: string;
    version: string;
    memoryStats: { totalEntries: number; recentEntries: number; projectCount: number };
  };
};

export type ProjectSummary = {
  id: string;
  name: string;
  description?: string;
  folder?: string;
  lastActivity: string;
  memoryCount: number;
  recentTopics: string[];
};

export type Preference = {
  category: 'tool_usage' | 'topic_interest';
  preference: string;
  /** From 0 to 1. */
  confidence: number;
  lastSeen: string;
};

export type ConversationThread = { id: string; summary: string; lastUpdated: string; keyTopics: string[] };

/** What the present conversation asks of the picture. */
export type SurfaceContextOptions = {
  /** Leaves out what belongs to this graph: the model sees it anyway. */
  excludeCurrentGraph?: string;
  currentConversationKeywords?: string[];
  randomizeSelection?: boolean;
};

/** Whether a value is a context that this application has saved: another program's file must not break a prompt. */
export function isSurfaceContext(value: unknown): value is SurfaceContext {
  if (!isRecord(value)) return false;
  const { userProfile, activeSession, metadata } = value;
  if (!isRecord(userProfile) || !isRecord(activeSession) || !isRecord(metadata)) return false;
  const { identity, recentProjects, keyPreferences, workingMemory } = userProfile;
  const lists = [recentProjects, keyPreferences, workingMemory, activeSession.contextHints];
  return typeof identity === 'string' && lists.every(Array.isArray) && isRecord(metadata.memoryStats);
}
