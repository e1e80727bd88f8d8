import type { Request, RequestHandler, Response } from 'express';
import { errorMessage } from '../../../src/shared/records.js';

/** Some system errors carry no message, and the screens would show an empty one. */
export function withFailureText(
  text: string,
  handler: (req: Request, res: Response) => void | Promise<void>,
): RequestHandler {
  return async (req, res) => {
    try {
      await handler(req, res);
    } catch (error) {
      throw errorMessage(error) ? error : new Error(text);
    }
  };
}
