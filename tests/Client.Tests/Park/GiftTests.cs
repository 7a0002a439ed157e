namespace Client.Tests.Park;

public sealed class GiftTests
{
    [Fact]
    public void Gifts_for_one_player_are_seen_by_all_one_after_the_other()
    {
        const int Flower = 100001;
        const int Price = 1;
        const float Seconds = 3;
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        park.RunUntil(() => cleo.See(ben) is not null);
        for (var i = 0; i < 2; i++)
        {
            anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: GameManager.Instance.GetPlayer(ben.Uid)!.playerData));
            park.RunUntil(() => anna.Window is SendGiftController { list.Rows.Count: > 0 });
            var window = (SendGiftController)anna.Window!;
            anna.Do(() =>
            {
                window.list.Rows.Select(row => row.Get<SendGiftItemController>()!).Single(item => item.giftLocalCfg.ID == Flower).OnClick();
                window.OnClickGive();
            });
            park.Run(0.5);
        }
        Assert.Equal(500 - 2 * Price, (int)anna.Do(() => DataManager.Instance.goldCoin));

        // The second waits until the first is over, and comes then by itself.
        Assert.Equal(1, Shown(cleo));
        park.Run(Seconds);
        Assert.Equal(1, Shown(cleo));
        park.Run(Seconds);
        Assert.Equal(0, Shown(cleo));
    }

    private static int Shown(ParkPlayer player) => player.Do(() => GiftManager.Instance!.giftParent.Children.Count(gift => gift.IsAlive && gift.IsActive));
}
