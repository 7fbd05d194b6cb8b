import { afterAll } from 'vitest'
// An order, an approval and a stock document go the same way where the server writes numbers as texts.
import './approvals.test'
import './order.test'
import './stock.test'

process.env.DEMO_TEXTS = '1'
afterAll(() => void delete process.env.DEMO_TEXTS)
