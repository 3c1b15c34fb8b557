/**
 * Credits for the makers; `brand_by` ends in “by”, so a name has to follow it.
 */
export default {
  brand_by: '{{brand}} by',
  coreMaintainer: 'Core maintainer',
  maintainerHalvorn: 'Halvorn',
  maintainerTovrik: 'Tovrik',
} as const;
