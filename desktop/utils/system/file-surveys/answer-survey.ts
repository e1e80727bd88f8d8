import type { Response } from 'express';
import { findStats } from '#base/files/find-stats.js';
import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import { type Surveys, surveyFunctions } from './surveys.js';

/** A thread takes longer to start than so many small files take to be read. */
const FEW_FILES = 10;
const SMALL_BYTES = 100_000;
const FILES_FOR_A_THREAD = 200;
const MAX_THREADS = 4;

/** Answers a request with what a survey of the user's files has found. */
export async function answerSurvey<Name extends keyof Surveys>(
  res: Response,
  name: Name,
  input: Parameters<Surveys[Name]>[0],
): Promise<void> {
  res.type('json').send(await survey(name, input));
}

/** What a survey tells of each of these files. Several threads share many of them. */
export async function surveyFiles<
  Name extends 'assistantChats' | 'bookPages' | 'canvasChats' | 'matchingTurns' | 'shownMessages',
>(name: Name, paths: readonly string[], text = ''): Promise<Awaited<ReturnType<Surveys[Name]>>> {
  if (paths.length <= FEW_FILES && paths.every(isSmall)) {
    return JSON.parse(await surveyFunctions.survey(name, { paths, text } as never));
  }
  const share = Math.max(FILES_FOR_A_THREAD, Math.ceil(paths.length / MAX_THREADS));
  const answers: Promise<string>[] = [];
  for (let start = 0; start < paths.length; start += share) {
    answers.push(survey(name, { paths: paths.slice(start, start + share), text } as never));
  }
  // Each answers a list, as its own type says.
  return (await Promise.all(answers)).flatMap((answer) => JSON.parse(answer)) as never;
}

function isSmall(path: string): boolean {
  return (findStats(path)?.size ?? 0) <= SMALL_BYTES;
}

async function survey<Name extends keyof Surveys>(
  name: Name,
  input: Parameters<Surveys[Name]>[0],
): Promise<string> {
  const scriptPath = getScriptPath('survey-worker.js', import.meta.dirname);
  const { call, close } = openWorkerCalls(scriptPath, () => surveyFunctions);
  try {
    // Each survey gets what its own type says.
    return await call('survey', name, input as never);
  } finally {
    close();
  }
}
