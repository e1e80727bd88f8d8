/*
 * Turns three HTTP requests into calls on one register, which is built from the memory manager
 * alone and not from the project index. Input is reduced to strings or `undefined` before it
 * reaches the register, and what comes back is narrowed to named fields before it is sent.
 */
import { Router } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import { createRegisteredProjects } from '../../utils/canvas/projects/registered-projects.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** The register of projects that outside agents keep over the API. */
export function createRegisteredProjectRoutes({
  memoryManager,
}: Pick<ProjectRoutesContext, 'memoryManager'>) {
  const router = Router();
  const registeredProjects = createRegisteredProjects(memoryManager);

  router.post('/project-register', async (req, res) => {
    const { name, folder, description } = recordOf(req.body);
    // The route refuses nothing itself; a field that is missing or no string arrives as
    // `undefined`.
    const project = await registeredProjects.register({
      name: readText(name),
      folder: readText(folder),
      description: readText(description),
    });
    const message = `${project.isNew ? 'Registered new' : 'Updated'} project ${project.name} (id: ${project.id}).`;
    res.json({ success: true, message, projectId: project.id });
  });

  router.get('/project-list-mcp', async (_req, res) => {
    const projects = await registeredProjects.list();
    res.json(projects.map(({ id, name, folder, description }) => ({ id, name, folder, description })));
  });

  router.get('/project-info/:projectId', async (req, res) => {
    const { projectId } = req.params;
    const project = await registeredProjects.findProject(projectId);
    if (!project) throw new Refusal(404, `Project ${projectId} not found`);
    // The default replaces only an `undefined` description. The memories are counted after the
    // check, so an unknown id costs no count.
    const { name, folder, description = '', last_updated: lastUpdated } = project;
    const taggedMemories = await registeredProjects.countTaggedMemories(projectId);
    res.json({ name, folder, description, taggedMemories, lastUpdated });
  });

  return router;
}

/**
 * Unlike an empty string, which passes unchanged, `5` or `null` becomes `undefined`, so "not
 * given" and "given as empty" stay apart.
 */
function readText(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
