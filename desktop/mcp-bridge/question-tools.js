import { z } from 'zod';
import { readWhenWritten } from './wait-until.js';

/** Questions to other models, whose answers the assistant fetches later. */
export function createQuestionTools(application) {
  return [
    {
      name: 'kestrelbay_ask_models',
      description:
        'Asks other models a question in the background, for second opinions. They know nothing of this conversation, so the question must hold all they need. Fetch the answers later with kestrelbay_get_answers.',
      inputSchema: {
        message: z.string().min(1),
        targetModels: z.array(z.enum(['gpt', 'claude', 'gemini'])).default(['gpt', 'claude']),
        synthesize: z.boolean().optional().describe('Whether to have the answers summed up'),
      },
      effect: 'sends',
      run: (question) => application.post('/api/async-query/post', question),
    },
    {
      name: 'kestrelbay_get_answers',
      description:
        'Fetches the answers to a question that kestrelbay_ask_models has put, and waits for them.',
      inputSchema: { queryId: z.string().regex(/^\w+$/) },
      run: ({ queryId }) =>
        readWhenWritten(
          () => application.get(`/api/async-query/result/${queryId}`),
          ({ status }) => status === 'queued' || status === 'running',
        ),
    },
  ];
}
