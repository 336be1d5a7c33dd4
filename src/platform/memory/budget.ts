/*
 * Adds up the bytes that callers report as allocated and freed, and weighs the total against a
 * budget picked from the machine's memory hint. Nothing is refused when the total passes the
 * budget; `diagnostics` only reports it. The slab pool stands apart: lending or taking back a slab
 * leaves the byte counts alone.
 */
import { roundTo } from '#core/numbers';

const MIB = 1024 * 1024;
export const SLAB_BYTES = MIB;
const MAX_POOLED_SLABS = 32;
const LOW_SPEC_GB = 4;
const ASSUMED_GB = 8;
const BUDGET_BYTES = { 'low-spec': 256 * MIB, standard: 768 * MIB };
const HIGH_LOAD = 0.85;
const MODERATE_LOAD = 0.6;

type HardwareProfile = keyof typeof BUDGET_BYTES;

export interface MemoryDiagnostics {
  profile: HardwareProfile;
  allocatedBytes: number;
  peakBytes: number;
  budgetBytes: number;
  allocatedMB: number;
  peakMB: number;
  budgetMB: number;
  utilizationPct: number;
  totalAllocations: number;
  totalDeallocations: number;
  slabPooledBuffers: number;
  slabPoolBytes: number;
  pressure: 'Optimal' | 'Moderate' | 'High Load';
}

/** The installed memory in GB, as far as the browser hints at it. */
export function reportedMemoryGb(): number {
  const hint = typeof navigator !== 'undefined' && 'deviceMemory' in navigator ? navigator.deviceMemory : undefined;
  return typeof hint === 'number' && hint > 0 ? hint : ASSUMED_GB;
}

/**
 * The bound is inclusive: a hint of 4 gives the 256 MiB budget, while a missing hint counts as 8
 * and gives 768 MiB.
 */
export const isLowSpecMachine = (): boolean => reportedMemoryGb() <= LOW_SPEC_GB;

/** Keeps the books on large buffers, and lends out scratch slabs. It frees nothing itself: its users do. */
export class MemoryBudgetManager {
  readonly budgetBytes: number;
  allocatedBytes = 0;
  peakBytes = 0;
  private totalAllocations = 0;
  private totalDeallocations = 0;
  private readonly slabs: Uint8ClampedArray<ArrayBuffer>[] = [];

  constructor(readonly profile: HardwareProfile = isLowSpecMachine() ? 'low-spec' : 'standard') {
    this.budgetBytes = BUDGET_BYTES[profile];
  }

  recordAlloc(bytes: number): void {
    // Put as a negation so that NaN is turned away too; once added, it would stay in the total for
    // good.
    if (!(bytes > 0)) return;
    this.allocatedBytes += bytes;
    this.peakBytes = Math.max(this.peakBytes, this.allocatedBytes);
    this.totalAllocations++;
  }

  recordDealloc(bytes: number): void {
    if (!(bytes > 0)) return;
    // Held at 0, so that freeing more than was recorded cannot make the load negative.
    this.allocatedBytes = Math.max(0, this.allocatedBytes - bytes);
    this.totalDeallocations++;
  }

  /** A zeroed buffer of `SLAB_BYTES`. */
  acquireSlab(): Uint8ClampedArray<ArrayBuffer> {
    return this.slabs.pop() ?? new Uint8ClampedArray(SLAB_BYTES);
  }

  releaseSlab(slab: Uint8ClampedArray<ArrayBuffer>): void {
    // Wiped before the pool's size is checked, so a slab that a full pool turns away is cleared as
    // well. The caller must not write to it afterwards, since `acquireSlab` hands pooled slabs out
    // as they are.
    slab.fill(0);
    if (this.slabs.length < MAX_POOLED_SLABS) this.slabs.push(slab);
  }

  /** Drops the pooled slabs, which were zeroed as they came back, and answers how many there were. */
  drainSlabPool(): number {
    return this.slabs.splice(0).length;
  }

  diagnostics(): MemoryDiagnostics {
    const { profile, allocatedBytes, peakBytes, budgetBytes, totalAllocations, totalDeallocations } = this;
    // With 600 of 768 MiB in use this is 0.78125, which is 'Moderate'. The label is chosen from
    // this unrounded value, not from the percentage.
    const load = allocatedBytes / budgetBytes;
    return {
      profile,
      allocatedBytes,
      peakBytes,
      budgetBytes,
      allocatedMB: roundTo(allocatedBytes / MIB, 2),
      peakMB: roundTo(peakBytes / MIB, 2),
      budgetMB: Math.round(budgetBytes / MIB),
      utilizationPct: roundTo(load * 100, 1),
      totalAllocations,
      totalDeallocations,
      slabPooledBuffers: this.slabs.length,
      slabPoolBytes: this.slabs.length * SLAB_BYTES,
      pressure: pressureAt(load),
    };
  }
}

function pressureAt(load: number): MemoryDiagnostics['pressure'] {
  if (load >= HIGH_LOAD) return 'High Load';
  return load >= MODERATE_LOAD ? 'Moderate' : 'Optimal';
}

/**
 * Built on import, so the profile is settled once for the run.
 */
export const globalMemoryBudget = new MemoryBudgetManager();
