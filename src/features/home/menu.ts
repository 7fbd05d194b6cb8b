import type { Component } from 'vue'
import { hasRoute } from '@/api/rights'
import type { Route } from '@/navigation/pages'
import type { Query } from '@/navigation/stack'

/** A feature of the app that requires a right. */
export interface Entry {
  title: string
  icon: Component
  /** The path of the entry in the user's menu, from the module down. */
  menuPath: string
  route: Route
  query?: Query
}

export const entry = (title: string, icon: Component, menuPath: string, route: Route, query?: Query): Entry => ({
  title,
  icon,
  menuPath,
  route,
  query,
})

export const filterGranted = (entries: Entry[]) => entries.filter(({ menuPath }) => hasRoute(...menuPath.split('/')))
