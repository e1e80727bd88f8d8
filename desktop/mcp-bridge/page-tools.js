import { z } from 'zod';
import { findProfiles } from './profiles.js';

/** Reads a page that another tool has named. */
export function createPageTools(application) {
  return [
    {
      name: 'kestrelbay_read_notebook_page',
      description: "Reads one page of the user's notebook.",
      inputSchema: { pageId: z.string().min(1) },
      async run({ pageId }) {
        const { readable } = await findProfiles(application);
        const reads = readable.map((profileId) =>
          application.get(`/api/notebook/pages/${encodeURIComponent(pageId)}`, { profileId }),
        );
        // It lies in one of the notebooks; the others answer that they have none.
        const { title, content } = await Promise.any(reads).catch(({ errors }) => {
          throw errors[0];
        });
        return `# ${title}\n\n${content ?? ''}`;
      },
    },
  ];
}
