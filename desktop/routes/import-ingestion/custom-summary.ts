/*
 * Builds a short description of a user by putting the fields of the request into fixed sentences,
 * with defaults for profession and interests, and refuses a request without a userName.
 */
import { Router } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const USUAL_INTERESTS =
  'AI/LLM integration, user experience design, and building intelligent development tools';

/** Describes a user in a few sentences, from what they tell of themselves. */
export function createCustomSummaryRoute() {
  return Router().post('/generate-custom-summary', (req, res) => {
    // The default steps in when the field is absent, not when it is empty.
    const { userName, profession = 'Software Developer', context, interests } = recordOf(req.body);
    if (!textOf(userName)) throw new Refusal(400, 'userName is required');
    const summary = [
      `${userName} - ${textOf(profession)} and AI researcher.`,
      'Currently working on kestrelbAY, an AI-powered development environment with advanced memory management and project organization capabilities.',
      `Interested in ${textOf(interests) || USUAL_INTERESTS}.`,
      textOf(context) && `Additional context: ${context}`,
    ];
    // Without a context the last part is empty and join leaves a space at the end, which trim
    // removes.
    res.json({ summary: summary.join(' ').trim() });
  });
}
