import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { expect, it } from 'vitest';
import { scratchFolder } from '#tests/scratch-folder';

const ALLOWED = { 'src/ui/down.ts': '#core/text', 'src/features/review/earlier.ts': '#features/compare' };
const FORBIDDEN = {
  'src/core/up.ts': '#engines/dxf',
  'src/engines/dxf/up.ts': '../../platform/native',
  'src/platform/up.ts': '#ui/toast',
  'src/ui/up.ts': '#features/compare',
  'src/features/compare/later.ts': '#features/review',
  'src/features/review/inside.ts': '../compare/state',
  'src/shell/page.ts': '#platform/native',
  'src/app/shell.ts': '../shell/main',
  'src/core/hen.ts': './egg',
  'src/core/egg.ts': './hen',
};

it('the lint refuses imports against the layers, and cycles', () => {
  const project = scratchFolder({ '.gitignore': 'node_modules' });
  for (const file of ['biome.json', 'package.json']) cpSync(file, join(project, file));
  symlinkSync(resolve('node_modules'), join(project, 'node_modules'));
  for (const [file, source] of Object.entries({ ...ALLOWED, ...FORBIDDEN })) {
    mkdirSync(dirname(join(project, file)), { recursive: true });
    writeFileSync(join(project, file), `import { value } from '${source}';\n\nexport const copy = value;\n`);
  }

  const biome = resolve('node_modules/@biomejs/biome/bin/biome');
  const lint = spawnSync(process.execPath, [biome, 'lint', '--reporter=github', 'src'], { cwd: project });
  const refused = [...String(lint.stdout).matchAll(/^::error .*file=.*?(src\/[^,]+)/gm)].map((match) => match[1]);
  expect(refused.sort()).toEqual(Object.keys(FORBIDDEN).sort());
  expect(lint.status).toBe(1);
});
