/*
 * Shows the Windows choosers and message box by running PowerShell with Windows Forms for each
 * call. The methods of `windowsDialogs` shape a request, `show` joins the prelude to one of the
 * fixed bodies and passes the request as JSON in an environment variable, and the printed text
 * becomes paths or a yes or no. A cancelled chooser prints nothing and still exits normally.
 */
import { basename, dirname } from 'node:path';
import type { FileFilter } from '#bridge/native';
import { type Dialogs, pathIn, pathsIn, questionText } from './dialogs';
import { runProgram } from './programs';

/**
 * `Stop` makes a failing command end the script instead of running on to an empty answer that
 * would look like a cancel. `runProgram` decodes the output as UTF-8, so the console must write
 * that for accented paths to survive.
 */
const PRELUDE = `
  $ErrorActionPreference = 'Stop'
  [Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
  Add-Type -AssemblyName System.Windows.Forms
  [Windows.Forms.Application]::EnableVisualStyles()
  $request = $env:ORVANE_DIALOG | ConvertFrom-Json
  $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }`;

/** The script is fixed text; everything that varies reaches it as `$request`, through the environment. */
async function show(body: string, request: object): Promise<string> {
  // `-EncodedCommand` takes Base64 of UTF-16LE text, which also spares the script any quoting.
  const script = Buffer.from(`${PRELUDE}\n${body}`, 'utf16le').toString('base64');
  // The Windows Forms file dialogs need a single-threaded apartment, hence `-STA`.
  const args = ['-NoProfile', '-STA', '-EncodedCommand', script];
  const { code, output } = await runProgram('powershell.exe', args, { ORVANE_DIALOG: JSON.stringify(request) });
  if (code !== 0) throw new Error('The system could not show its dialog.');
  return output;
}

const OPEN = `
  $dialog = New-Object Windows.Forms.OpenFileDialog -Property @{
    Title = $request.title; Filter = $request.filter; InitialDirectory = $request.folder; Multiselect = $request.multi }
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileNames }`;
const SAVE = `
  $dialog = New-Object Windows.Forms.SaveFileDialog -Property @{
    Title = $request.title; Filter = $request.filter; InitialDirectory = $request.folder; FileName = $request.name }
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`;
const FOLDER = `
  $dialog = New-Object Windows.Forms.FolderBrowserDialog -Property @{
    Description = $request.title; SelectedPath = $request.folder }
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }`;
// A message box has fixed buttons, so its text says what OK means.
const CONFIRM = `
  [Windows.Forms.MessageBox]::Show($owner, $request.text, $request.title, 'OKCancel', 'Warning', 'Button2').ToString()`;

/**
 * `{ name: 'PDF', extensions: ['pdf'] }` becomes `PDF|*.pdf`. A bar separates the fields, so one
 * inside a name would shift all that follow.
 */
function filterText({ name, extensions }: FileFilter): string {
  return `${name.replaceAll('|', '/')}|${extensions.map((extension) => `*.${extension}`).join(';')}`;
}

export const windowsDialogs: Dialogs = {
  async open({ filters, ...request }) {
    return pathsIn(await show(OPEN, { ...request, filter: filters.map(filterText).join('|') }));
  },
  async save({ title, path, filters }) {
    const filter = filters.map(filterText).join('|');
    return pathIn(await show(SAVE, { title, filter, name: basename(path), folder: dirname(path) }));
  },
  folder: async (request) => pathIn(await show(FOLDER, request)),
  async confirm(question) {
    const text = `${questionText(question)}\n\nOK: ${question.accept}`;
    return (await show(CONFIRM, { title: question.title, text })).trim() === 'OK';
  },
};
