/*
 * Turns memory diagnostics into the texts of the status chip, its tooltip and the palette badge.
 */
import { fixed } from '#core/numbers';
import type { MemoryDiagnostics } from '#platform/memory';

export const KIB = 1024;
const MIB = KIB * KIB;

const megabytes = (mebibytes: number): string => `${fixed(mebibytes, 1)} MB`;

/**
 * Below 1 MiB the figure is in whole KB, since one decimal of MB would say little: 921600 bytes
 * read 900 KB, 1048576 read 1.0 MB.
 */
const inUse = ({ allocatedBytes, allocatedMB }: MemoryDiagnostics): string =>
  allocatedBytes >= MIB ? megabytes(allocatedMB) : `${fixed(allocatedBytes / KIB, 0)} KB`;

const budget = ({ budgetMB, pressure }: MemoryDiagnostics): string => `${budgetMB} MB (${pressure})`;

export const indicatorText = (memory: MemoryDiagnostics): string => `Memory: ${inUse(memory)} / ${budget(memory)}`;

export const indicatorTooltip = (memory: MemoryDiagnostics): string =>
  `Active: ${inUse(memory)} | Peak: ${megabytes(memory.peakMB)} | Budget: ${budget(memory)} — Click for Smart Memory Purge (Ctrl+Shift+M)`;

export const paletteBadgeText = (memory: MemoryDiagnostics): string =>
  `RAM: ${megabytes(memory.allocatedMB)} / ${budget(memory)}`;
