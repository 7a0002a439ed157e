using DefProto;
using Server;

namespace Client.Tests.Social;

/// <summary>Makes players friends or couples at the beginning of a test.</summary>
internal static class Partners
{
    /// <summary>Waits until two players are in the same voice channel.</summary>
    public static void WaitUntilTalking(TestPark park, ParkPlayer first, ParkPlayer second) => park.RunUntil(() =>
        first.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(second.Uid))
            && second.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(first.Uid)));

    public static void MakeFriends(TestPark park, ParkPlayer first, ParkPlayer second)
    {
        first.Do(() => ImManager.Instance.Meet(second.Uid));
        second.AnswerQuestion("接受");
        park.Run(1);
    }

    /// <summary>Brings players into the same lobby, and returns the ID of its voice room.</summary>
    public static string JoinLobbyAndGetVoiceRoomId(TestPark park, params ParkPlayer[] players)
    {
        foreach (var player in players)
        {
            player.Do(() => GameService.Instance.OnCSHouseJoin("", "", "", (long)SubGameType.Gobang));
            park.Run(0.5);
        }
        return $"house {park.Server.Get<Lobbies>().Find(park.Server.Find(players[0].Uid)!)!.Uid}";
    }

    /// <summary>Moves a player to the park's only resident, and returns the resident once they share a voice channel.</summary>
    public static Player MeetResident(TestPark park, ParkPlayer player)
    {
        var resident = player.Do(() => GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.uid > 800_000));
        park.RunUntil(() =>
        {
            player.Do(() => player.Self!.ForceSetPosition(resident.Transform.Position + Vector3.UnitX));
            return player.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(resident.playerData.uid));
        });
        return resident;
    }

    /// <summary>Turns a player and a resident into a couple in a ceremony.</summary>
    public static void MarryResident(TestPark park, ParkPlayer player, Player resident)
    {
        GiveCoins(park, player, 5000);
        player.Do(() => GameService.Instance.InviteBecomeCouple(resident.playerData.uid, player.Uid));
        park.RunUntil(() => player.Window is UICpConfirm);
        player.Do(() => ((UICpConfirm)player.Window!).ContentInput.Value = "一起");
        player.Press(((UICpConfirm)player.Window!).OnConfirmClick);
        park.RunUntil(() => player.Do(() => player.Self!.IsInCpFlow));
        park.Wait(36);
        player.Press("close");
        park.Run(1);
    }

    /// <summary>Turns two players into a couple without a ceremony.</summary>
    public static void MakeCouple(TestPark park, ParkPlayer first, ParkPlayer second)
    {
        foreach (var (player, partner) in new[] { (first, second), (second, first) })
        {
            var name = partner.Do(() => DataManager.Instance.nickName);
            park.Server.Invoke(() => park.Server.Accounts.Save(
                player.Uid, "couple", new DefProto.Player.Types.Couple { Uid = partner.Uid, NickName = name, Account = name }));
            player.Do(() => DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = partner.Uid, CpName = name, CpAccount = name }));
        }
    }

    /// <summary>Turns two players into a couple that has a dog.</summary>
    public static void MakeCoupleWithDog(TestPark park, ParkPlayer first, ParkPlayer second)
    {
        park.Server.Invoke(() =>
            park.Server.Accounts.Save(Math.Min(first.Uid, second.Uid), $"dog with {Math.Max(first.Uid, second.Uid)}", new SCPetHouseInfoPush
            {
                Pet = new Pet
                {
                    Aspect = new PetAspect { Id = 7, PetId = 1 }, Name = "包子", FoodValue = 50, CleanValue = 50, FeelValue = 50,
                    BornTimestamp = park.Server.Clock.Milliseconds,
                },
            }));
        MakeCouple(park, first, second);
    }

    /// <summary>Returns how many points a player's lucky bag has, or null if the client doesn't know yet.</summary>
    public static int? GetLuckyBagPoints(ParkPlayer player) => player.Do(() => BlindBoxDataManager.Instance.SCBlindboxState?.CurPoint);

    public static void GiveCoins(TestPark park, ParkPlayer player, int coins)
    {
        park.Server.Invoke(() =>
        {
            park.Server.Accounts.Change(park.Server.Find(player.Uid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, coins));
            park.Server.Get<Wallet>().PushBelongings(park.Server.Find(player.Uid)!);
        });
        park.RunUntil(() => player.Do(() => DataManager.Instance.goldCoin) >= (ulong)coins);
    }
}
