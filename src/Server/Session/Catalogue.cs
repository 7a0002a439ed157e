/*
 * Turns the rows of the price tables into two protobuf messages that are ready to send. The
 * constructor does all the work once, so later changes to the tables don't appear here. Sessions
 * keeps one instance, puts Goods in its login replies and returns Recharge when a client asks for
 * the coin products. Players therefore share the same two objects, and a change made for one of
 * them would reach the others.
 */
using DefProto;
using Tables;

namespace Server;

/// <summary>A list of everything that the park sells, with the prices. Clients receive it when they log in.</summary>
public sealed class Catalogue
{
    /// <summary>The opening hours of the boat ride, as shown to players. The text means "open all day".</summary>
    public const string BoatOpeningHours = "全天开放";

    public Catalogue(TableSet tables)
    {
        // Protobuf string fields throw on null, so empty table cells become "". Each Select runs
        // right here, when the collection initializer adds its rows to the list. Only cues have
        // their ValidTime scaled: 60 in the table becomes 60000, multiplied as a long.
        Goods = new List
        {
            Gifts =
            {
                GetRows<TableGift>(tables).Select(
                    row =>
                        new Gift { Id = row.ID, Type = row.Type, Icon = row.Icon ?? "", Name = row.Name ?? "", Price = (ulong)row.Price }),
            },
            Props =
            {
                GetRows<TableProps>(tables).Select(row => new Props
                {
                    Id = row.ID, Type = row.Type, TargetType = row.TargetType, Icon = row.Icon
                        ?? "", Name = row.Name
                        ?? "", Price = (ulong)row.Price, ValidTime = row.ValidTime,
                }),
            },
            Avatars =
            {
                GetRows<TableAvatar>(tables).Select(
                    row =>
                        new Avatar
                        {
                            Id = row.ID, Icon = row.Icon ?? "", Name = row.Name ?? "", Price = (ulong)row.Price, ValidTime = row.ValidTime
                        }),
            },
            Facilities = { GetRows<TableFacility>(tables).Select(CreateFacilityData) },
            Cue =
            {
                GetRows<TableBilliards_Cue>(tables).Select(
                    row => new Cue { Id = row.ID, Price = row.Price, ValidTime = row.ValidTime * 1000L })
            },
        };
        Recharge = new SCRechargeInfo
        {
            Recharges =
            {
                GetRows<TableRecharge>(tables).Select(row => new RechargeItem
                {
                    Id = row.ID, Price = row.Price, Amount = row.Amount, Desc = row.Desc
                        ?? "", FennikId = row.FennikID, Platform = row.Platform
                        ?? "", Pid = row.FennikPID
                        ?? "",
                }),
            },
            Payments =
            {
                GetRows<TableRechargeChannel>(tables).Select(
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

    /// <summary>
    /// A missing table counts as empty, so its list has no entries and the rest of the catalogue is
    /// still built.
    /// </summary>
    private static IEnumerable<T> GetRows<T>(TableSet tables) where T : class => tables.Get<T>()?.Rows ?? [];

    /// <summary>
    /// The first-couple offer depends on its price alone: 0 turns IsFirstCouple off, 50 turns it
    /// on. The second time slot runs past midnight, so the two share 22:00 to 23:00 and 0:00 to
    /// 1:00 and leave no gap.
    /// </summary>
    private static FacilityData CreateFacilityData(TableFacility row) => new()
    {
        Id = row.ID,
        SinglePrice = row.SinglePrice,
        CouplePrice = row.DoublePrice,
        IsFirstCouple = row.FirstDoublePrice > 0,
        FirstCouplePrice = row.FirstDoublePrice,
        // One time slot can't cover the whole day, so use two that overlap.
        TimeSlot =
        {
            new FacilityData.Types.TimeSlot { Begin = "0:00", End = "23:00" },
            new FacilityData.Types.TimeSlot { Begin = "22:00", End = "1:00" },
        },
    };
}
