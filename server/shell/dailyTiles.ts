/**
 * The tiles that each trade needs most, by their codes. A member's menu list begins with those that he may see, so the
 * home page shows them until he chooses others. The rest follow in the order of the page tables, pages of earlier
 * versions last.
 */
export const dailyTiles = [
  // leading the sales
  'nationalReports marketingAllBriefing marketingCompanyBriefing marketingProvinceBriefing salesAnalysis regionalLeadPool',
  // selling trucks at home and abroad, and renting out premises
  'salesCustomers salesVisits salesMonthPlans visitTodos salesClockIn xiansuoList h5:cm:xiansuo customerResourceMap',
  'modelPrices salesContracts shippingReceipts visitDailyReport myBonus',
  'internationalCustomers internationalVisits internationalMonthPlans exportPrices internationalApprovals',
  'tenantCustomers tenantVisits tenantReceptions tenantColdVisits tenantVisitTodos tenantApprovals',
  // delivering
  'orderBoard gateDispatch deliveryList deliverySigns',
  // repairing
  'serviceOrder serviceApply borrowOrders myBorrowings partsInventory terminalSales servicePaymentOrder',
  'h5:tool:mine h5:tool:headquarters 4s:app:remoteSupport employeeManage',
  // working the leads of a store
  'jf:crm:app:today-clues jf:crm:app:private-sea jf:crm:app:my-revisits jf:crm:app:hotline',
  'jf:crm:app:store-referrals jf:crm:app:store-revisits conversations',
  // the hotline, and everybody
  'svcdesk:myOrder exclusiveService exclusiveBack task tripManage mySummary',
].flatMap(codes => codes.split(' '))
