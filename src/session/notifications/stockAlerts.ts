import { setupStockCacheManager } from '../../database/stock/stockCacheManager'
import { sendBusinessNotification } from './NotificationService'
import { useNotificationsStore } from './useNotificationsStore'

/** Keeps the cached stock up to date from now on, and tells the business what runs low by the work on this device. */
export const startStockAlerts = () =>
  setupStockCacheManager({
    onStockAlert: (alert) => {
      useNotificationsStore.getState().addNotification(alert)
      void sendBusinessNotification(alert.businessId, alert)
    },
  })
