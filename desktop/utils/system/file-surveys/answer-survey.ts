import type { Response } from 'express';
import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import { type Surveys, surveyFunctions } from './surveys.js';

/** Answers a request with what a survey of the user's files has found. */
export async function answerSurvey<Name extends keyof Surveys>(
  res: Response,
  name: Name,
  input: Parameters<Surveys[Name]>[0],
): Promise<void> {
  const scriptPath = getScriptPath('survey-worker.js', import.meta.dirname);
  const { call, close } = openWorkerCalls(scriptPath, () => surveyFunctions);
  try {
    // Each survey gets what its own type says.
    res.type('json').send(await call('survey', name, input as never));
  } finally {
    close();
  }
}
