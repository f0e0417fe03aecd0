import { setupStockCacheManager } from '../../database/stock/stockCacheManager'
import { sendBusinessNotification } from './NotificationService'
import { useNotificationsStore } from './useNotificationsStore'

/** Keeps the cached stock up to date, and tells the business which products run low by changes made on this device. */
export const startStockAlerts = () =>
  setupStockCacheManager({
    onStockAlert: (alert) => {
      useNotificationsStore.getState().addNotification(alert)
      void sendBusinessNotification(alert.businessId, alert)
    },
  })
