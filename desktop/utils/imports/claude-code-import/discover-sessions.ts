/*
 * Lists the coding assistant's sessions by walking the project folders and scanning each
 * transcript line by line for counts, times and a first message. The scan keeps only these facts,
 * not the messages, so a long transcript doesn't fill memory. Files and folders that vanish on the
 * way are passed over, while any other failure ends the whole listing.
 */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import type { ClaudeCodeSession } from '#shared/imports/claude-code-import.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { readMessage } from './parse-session.js';
import { isMessageLine, readModel, readTranscript } from './read-transcript.js';

type ScannedFacts = Pick<
  ClaudeCodeSession,
  | 'messageCount'
  | 'assistantCount'
  | 'firstTimestamp'
  | 'lastTimestamp'
  | 'claudeModel'
  | 'version'
  | 'firstMessage'
>;

const SHOWN_LETTERS = 120;
const TRANSCRIPT_ENDING = '.jsonl';
/** The work of sub-agents once lay beside the sessions that had started them. */
const SUB_AGENT_NAME = /^agent-[0-9a-f]+\.jsonl$/;
const WINDOWS_DRIVE = 'C--';

/** Where the coding assistant keeps its transcripts. */
export function getDefaultBasePath({ USERPROFILE, HOME } = process.env): string {
  // `||` also passes over a variable that is set but empty. With neither set, the path is relative
  // to the working directory.
  return join(USERPROFILE || HOME || '', '.claude', 'projects');
}

/** All sessions on this computer, newest first. Reads every transcript to its end. */
export async function discoverSessions(basePath: string): Promise<ClaudeCodeSession[]> {
  const sessions: ClaudeCodeSession[] = [];
  for (const folder of await listFolder(basePath)) {
    if (!folder.isDirectory()) continue;
    for (const file of await listFolder(join(basePath, folder.name))) {
      if (!file.isFile() || !file.name.endsWith(TRANSCRIPT_ENDING) || SUB_AGENT_NAME.test(file.name))
        continue;
      const session = await describeSession(basePath, folder.name, file.name);
      if (session) sessions.push(session);
    }
  }
  // Newest goes by the last message, not by the file's own date, as far as `timeOf` can read it.
  return sessions.sort((a, b) => timeOf(b) - timeOf(a));
}

async function listFolder(path: string): Promise<FolderEntry[]> {
  // A folder that is gone counts as empty, so a computer without the assistant gives no sessions
  // instead of an error.
  return (await unlessGone(readFolder(path))) ?? [];
}

async function describeSession(
  basePath: string,
  projectDir: string,
  fileName: string,
): Promise<ClaudeCodeSession | undefined> {
  const filePath = join(basePath, projectDir, fileName);
  const stats = await unlessGone(stat(filePath));
  // The file can vanish between `stat` and the scan too, so both are guarded; either one missing
  // drops the session.
  const facts = stats && (await unlessGone(quickScanSession(filePath)));
  if (!facts) return undefined;
  return {
    sessionId: fileName.slice(0, -TRANSCRIPT_ENDING.length),
    projectName: nameProject(projectDir),
    projectDir,
    filePath,
    fileSize: stats.size,
    modifiedAt: stats.mtime.toISOString(),
    ...facts,
  };
}

/** The assistant deletes old transcripts by itself, also between the listing and the reading. */
async function unlessGone<Found>(reading: Promise<Found>): Promise<Found | undefined> {
  try {
    // The `await` is needed: returning the bare promise would let its rejection get past this
    // `catch`.
    return await reading;
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

function nameProject(projectDir: string): string {
  if (!projectDir.startsWith(WINDOWS_DRIVE)) return projectDir;
  // 'C--code-my-app' becomes 'code my app'. Hyphens that belonged to a folder's name turn into
  // spaces as well, so the result is for showing and can't be turned back into a path;
  // `projectDir` keeps the exact name.
  return projectDir.slice(WINDOWS_DRIVE.length).replaceAll('-', ' ');
}

async function quickScanSession(filePath: string): Promise<ScannedFacts> {
  const facts: ScannedFacts = {
    messageCount: 0,
    assistantCount: 0,
    firstTimestamp: null,
    lastTimestamp: null,
    claudeModel: null,
    version: null,
    firstMessage: null,
  };
  for await (const line of readTranscript(filePath)) {
    // Read before the filter below, since lines that are no messages can carry the version too.
    facts.version ||= textOf(line.version) || null;
    if (!isMessageLine(line)) continue;
    facts.messageCount += 1;
    const timestamp = textOf(line.timestamp) || null;
    facts.firstTimestamp ??= timestamp;
    // A line without a time leaves the last known one in place.
    facts.lastTimestamp = timestamp ?? facts.lastTimestamp;
    if (line.type === 'user' && line.isSidechain !== true) {
      // Lines without words of the user give null, so `??=` goes on trying until one has text;
      // after that no further line is parsed for it.
      facts.firstMessage ??= cutText(toLine(readMessage(line)?.text ?? ''), SHOWN_LETTERS) || null;
    }
    if (line.type !== 'assistant') continue;
    facts.assistantCount += 1;
    facts.claudeModel ??= readModel(recordOf(line.message)) ?? null;
  }
  return facts;
}

function timeOf({ lastTimestamp, modifiedAt }: ClaudeCodeSession): number {
  // A missing or unreadable time parses to NaN, which is falsy, so the file's date steps in and
  // the sort never compares NaN from that source.
  return Date.parse(lastTimestamp ?? '') || Date.parse(modifiedAt);
}
