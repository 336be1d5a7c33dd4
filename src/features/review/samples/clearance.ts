/** The finding that the sample board was drawn to have. */
export const verifyClearanceViolation = () => ({
  ruleMils: 4,
  measuredMils: 3,
  hasViolation: true,
  netA: 'PAD_J1_PIN1 (1.0000, 1.0000)',
  netB: 'TRACE_NET_CLK (X=1.0445)',
  description: '4-mil clearance spacing violation: 3.0 mils (0.076 mm) measured (< 4.0 mils / 0.102 mm minimum)',
});
