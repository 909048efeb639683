import { spawnSync } from 'node:child_process';
import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { project, toolOf } from './setup.mjs';

/** Checks the types and the references between folders. Returns whether all is well. Arguments go to the compiler. */
export function checkTypes(args = []) {
  const compiler = spawnSync(process.execPath, [toolOf('typescript', 'tsc'), '-b', '--pretty', 'false', ...args], {
    cwd: project,
    encoding: 'utf8',
    maxBuffer: 1e9,
  });
  process.stdout.write(withoutEchoes(compiler.stdout, project));
  process.stderr.write(compiler.stderr);
  return compiler.status === 0;
}

/**
 * An import across a wall brings every file behind that wall into the project, and the compiler complains of each of
 * their own imports. Only complaints about files of the project itself say where the wall was crossed.
 */
export function withoutEchoes(output, root) {
  const complaints = output.split(/^(?=\S)/m);
  const own = complaints.filter((complaint) => {
    const [, file, folder] =
      /^(.+?)\(.*error TS6(?:059|307):.*'([^']+?)(?:\/tsconfig\.json)?'\. /.exec(complaint) ?? [];
    return !file || `${root.replaceAll('\\', '/')}${file}`.startsWith(`${folder}/`);
  });
  return (own.length > 0 ? own : complaints).join('');
}

if (process.argv[1] && realpathSync(process.argv[1]) === fileURLToPath(import.meta.url)) {
  process.exit(checkTypes(process.argv.slice(2)) ? 0 : 1);
}
