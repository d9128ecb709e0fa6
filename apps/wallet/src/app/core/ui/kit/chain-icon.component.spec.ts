import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ChainIconComponent } from './chain-icon.component';

it.each([
  ['polygon', true],
  ['norelle', true],
  [undefined, true],
  ['mainnet', false],
  ['testnet', false],
  ['zerlintestnet', false],
  ['quomet', false],
])('for the network %s it draws a badge: %s', async (network, hasBadge) => {
  const fixture = TestBed.createComponent(ChainIconComponent);
  fixture.componentRef.setInput('network', network);
  await fixture.whenStable();

  expect(!!(fixture.nativeElement as HTMLElement).querySelector('.icon-polygon')).toBe(hasBadge);
});
