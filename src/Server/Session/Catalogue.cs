using DefProto;
using Tables;

namespace Server;

/// <summary>What the park sells and at which price, from the tables. Clients get it with their login.</summary>
public sealed class Catalogue
{
    /// <summary>When boats sail, in words.</summary>
    public const string OpenHours = "全天开放";

    public Catalogue(TableSet tables)
    {
        Goods = new List
        {
            Gifts =
            {
                Rows<TableGift>(tables).Select(
                    row =>
                        new Gift { Id = row.ID, Type = row.Type, Icon = row.Icon ?? "", Name = row.Name ?? "", Price = (ulong)row.Price }),
            },
            Props =
            {
                Rows<TableProps>(tables).Select(row => new Props
                {
                    Id = row.ID, Type = row.Type, TargetType = row.TargetType, Icon = row.Icon
                        ?? "", Name = row.Name
                        ?? "", Price = (ulong)row.Price, ValidTime = row.ValidTime,
                }),
            },
            Avatars =
            {
                Rows<TableAvatar>(tables).Select(
                    row =>
                        new Avatar
                        {
                            Id = row.ID, Icon = row.Icon ?? "", Name = row.Name ?? "", Price = (ulong)row.Price, ValidTime = row.ValidTime
                        }),
            },
            Facilities = { Rows<TableFacility>(tables).Select(Describe) },
            Cue =
            {
                Rows<TableBilliards_Cue>(tables).Select(
                    row => new Cue { Id = row.ID, Price = row.Price, ValidTime = row.ValidTime * 1000L })
            },
        };
        Recharge = new SCRechargeInfo
        {
            Recharges =
            {
                Rows<TableRecharge>(tables).Select(row => new RechargeItem
                {
                    Id = row.ID, Price = row.Price, Amount = row.Amount, Desc = row.Desc
                        ?? "", FennikId = row.FennikID, Platform = row.Platform
                        ?? "", Pid = row.FennikPID
                        ?? "",
                }),
            },
            Payments =
            {
                Rows<TableRechargeChannel>(tables).Select(
                    row =>
                        new PaymentItem
                        {
                            Id = row.ID, Type = row.Type ?? "", Icon = row.Icon ?? "", Desc = row.Desc ?? "", Platform = row.Platform ?? ""
                        }),
            },
        };
    }

    public List Goods { get; }

    public SCRechargeInfo Recharge { get; }

    private static IEnumerable<T> Rows<T>(TableSet tables) where T : class => tables.Get<T>()?.Rows ?? [];

    private static FacilityData Describe(TableFacility row) => new()
    {
        Id = row.ID,
        SinglePrice = row.SinglePrice,
        CouplePrice = row.DoublePrice,
        IsFirstCouple = row.FirstDoublePrice > 0,
        FirstCouplePrice = row.FirstDoublePrice,
        // Open all day: one slot can't reach round midnight, two that overlap can.
        TimeSlot =
        {
            new FacilityData.Types.TimeSlot { Begin = "0:00", End = "23:00" },
            new FacilityData.Types.TimeSlot { Begin = "22:00", End = "1:00" },
        },
    };
}
