import type { RouteContext } from '../../../server/route-context.js';
import { describeParameters } from '../../tools/catalogue/parameters.js';
import type { SpecialToolResult } from '../lumora-streaming/turn-types.js';
import type { ToolFamily } from './tool-types.js';

type ScreenshotServices = Pick<RouteContext, 'captureMainViewScreenshot' | 'debugLog'>;

/** The assistant sees what the user sees. */
export function createScreenshotTool({
  captureMainViewScreenshot,
  debugLog,
}: ScreenshotServices): ToolFamily {
  async function takeScreenshot(): Promise<SpecialToolResult> {
    const png = await captureMainViewScreenshot().catch(() => {
      debugLog('[lumora-global] the view could not be captured');
      return null;
    });
    if (!png) {
      return {
        resultText:
          'Screenshot capture failed — the window may have been closed. Continue without visual context.',
        isError: true,
      };
    }
    const data = Buffer.from(png).toString('base64');
    return {
      resultText:
        'Screenshot captured. The image follows in the next message — describe what you see if useful, and answer the user.',
      imageBlock: { type: 'image', source: { type: 'base64', media_type: 'image/png', data } },
    };
  }

  return {
    tools: [
      {
        name: 'screenshot_current_view',
        description:
          "Takes a picture of the application's window as the user sees it, without this panel. Use it when the user asks what you see, wants help with what is on the screen, or when you have to see it for a sound answer. The picture comes with the next message. Once for a question is enough.",
        parameters: describeParameters({}),
        source: 'a picture',
        needsYes: false,
        run: takeScreenshot,
      },
    ],
  };
}
