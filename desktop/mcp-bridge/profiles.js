/**
 * Whose notebooks may be read: the user's own, and that of an AI partner who shares it. The partner's journal lies in the
 * partner's own notebook.
 */
export async function findProfiles(application) {
  const [{ id: user }, { partnerships }] = await Promise.all([
    application.get('/api/active-profile'),
    application.get('/api/partnerships'),
  ]);
  const partnership = partnerships.find(({ human, agent }) => human === user || agent === user);
  if (!partnership) return { readable: [user], journal: user };
  const { human, agent, shared } = partnership;
  const partner = human === user ? agent : human;
  return { readable: shared?.notebook === false ? [user] : [user, partner], journal: agent };
}
