import { randomUUID } from 'node:crypto';
import { createWorkQueue } from '#base/files/work-queue.js';
import type { MemoryManager } from '#store/memory-manager.js';

type MemoryStore = Pick<MemoryManager, 'getActiveProjects' | 'upsertProject' | 'addMemory' | 'getMemories'>;
type Registration = { name?: string; folder?: string; description?: string };

/** Projects that outside agents register, one per folder. They are memories and no part of the project index. */
export function createRegisteredProjects(memoryManager: MemoryStore) {
  const registrations = createWorkQueue();

  /** One at a time: two agents that begin in one folder would otherwise make two projects of it. */
  function register(registration: Registration) {
    return registrations.run('projects', () => addOrChange(registration));
  }

  async function addOrChange({ name, folder, description }: Registration) {
    const projects = await memoryManager.getActiveProjects();
    const known = folder ? projects.find((project) => project.folder === folder) : undefined;
    if (!known) {
      const project = { id: randomUUID(), name: name ?? '', description, folder };
      await memoryManager.upsertProject(project);
      return { ...project, isNew: true };
    }
    const project = {
      ...known,
      name: name ?? known.name,
      description: description ?? known.description,
      last_updated: new Date().toISOString(),
    };
    // `upsertProject` leaves a known project as it is; of several records under one id the latest counts.
    await memoryManager.addMemory({
      type: 'project_metadata',
      content: JSON.stringify(project),
      tags: ['project', 'metadata', `project_id:${project.id}`],
      timestamp: project.last_updated,
    });
    return { ...project, isNew: false };
  }

  async function findProject(projectId: string) {
    const projects = await memoryManager.getActiveProjects();
    return projects.find(({ id }) => id === projectId);
  }

  async function countTaggedMemories(projectId: string): Promise<number> {
    const memories = await memoryManager.getMemories();
    return memories.filter(({ tags }) => tags?.includes(`project:${projectId}`)).length;
  }

  return { register, list: () => memoryManager.getActiveProjects(), findProject, countTaggedMemories };
}
