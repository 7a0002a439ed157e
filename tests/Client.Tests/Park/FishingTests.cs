/*
 * Plays fishing at the park's piers and checks the course of a cast, from walking onto the planks
 * to keeping the catch or giving it away, as well as how players and residents behave around the
 * lake. Each test creates its own TestPark, so no state carries over. Where the way to the pier
 * matters, WalkToPier brings the player there and the answer “看我的！” starts the cast; other tests
 * send OnSendCSFacilityStart directly. FindPier returns the copy of a pier in one player's world,
 * which lets a test compare what two clients show.
 */
using DefProto;

namespace Client.Tests.Park;

public sealed class FishingTests
{
    [Fact]
    public void Player_can_catch_something_and_keep_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        WalkToPier(park, anna, 3001);
        anna.AnswerQuestion("看我的！");
        // The two clients learn of the cast separately, so both copies of the pier must be busy
        // before Ben tries to use it.
        park.RunUntil(() => !FindPier(anna, 3001).IsIdle && !FindPier(ben, 3001).IsIdle);

        // Ben can't use a fishing rod that another player is using.
        ben.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.QueryPlayFishing(ben.Self!, FindPier(ben, 3001)));
        // A player is frozen while fishing, so this shows that Ben's attempt had no effect.
        Assert.False(ben.Self!.IsFrozen);
        Assert.True(anna.Self!.IsFrozen);
        // While Anna is fishing, she must not see the icons of the chairs at the shore.
        Assert.Empty(anna.World.FindAll<InteractiveTip>());

        park.RunUntil(() => anna.World.FindFirst<ParkFishingProgress>() is not null);
        var line = anna.World.FindFirst<ParkFishingProgress>()!.progress;
        var before = line.Value;
        park.Run(0.5);
        // The line must advance by at least 0.01 in half a second without passing 0.5, so it
        // neither stands still nor jumps ahead.
        Assert.InRange(line.Value, before + 0.01f, 0.5f);
        park.RunUntil(() => FindPier(anna, 3001).FishGo.IsActive && FindPier(ben, 3001).FishGo.IsActive);
        park.RunUntil(() => anna.Window is ParkFishingResult);
        // The balance must be read before the catch is taken, as it is the base for the comparison
        // below.
        var coins = anna.Do(() => DataManager.Instance.goldCoin);
        // Read while the window is still open, because the name and the amount are needed to check
        // what the player sees and receives.
        var caught = anna.Do(() => ParkDataManager.Instance.FishingStates[3001].Item);
        Assert.Contains(anna.Do(() => ParkFishing.GetRewardName(caught.ItemConfigId)), ((ParkFishingResult)anna.Window!).Content.Value);
        anna.Press(((ParkFishingResult)anna.Window).OnClickTake);
        park.Run(1);
        Assert.False(anna.Do(() => anna.Self.IsFrozen || anna.Self.IsInFacility()));
        // The catch varies, so the expected balance depends on it. Items 1001, 1002 and 1017 add
        // their amount, for example 500 + 520 = 1020 coins, while other items leave the balance
        // unchanged.
        Assert.Equal(
            caught.ItemConfigId is 1001 or 1002 or 1017 ? coins + (ulong)caught.Amount : coins,
            anna.Do(() => DataManager.Instance.goldCoin));
        Assert.True(FindPier(anna, 3001).IsIdle && FindPier(ben, 3001).IsIdle);
    }

    [Fact]
    public void Player_makes_room_on_the_pier_when_someone_starts_to_fish()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        WalkToPier(park, anna, 3001);
        // Ben goes to the same pier as Anna, so he is in her way when she starts.
        WalkToPier(park, ben, 3001);
        anna.AnswerQuestion("看我的！");
        park.Run(2);
        // Ben must step aside but stay close by.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.7f, 1.5f);
        // A lower height would mean that Ben was pushed off the planks.
        Assert.True(ben.Self.Transform.Position.Y > 0.2f);
    }

    [Fact]
    public void Player_can_give_their_catch_to_a_friend()
    {
        using var park = new TestPark();
        // Only row 1017 keeps a weight, which makes the catch certain. This has to happen before
        // the cast.
        park.Server.Tables.Get<Tables.TableParkFishingDrop>()!.Rows.ForEach(row => row.Weight = row.ID == 1017 ? 1 : 0);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tfishing, 3001, default, 0, 0));
        park.RunUntil(() => anna.Window is ParkFishingResult);
        // Holds Anna's balance first and Ben's second, taken after the catch but before it is
        // given away.
        var before = new[] { anna, ben }.Select(player => player.Do(() => DataManager.Instance.goldCoin)).ToArray();
        anna.Do(() => FindPier(anna, 3001).SendGiftToFriend(ParkDataManager.Instance.FishingStates[3001], ben.Uid));
        park.RunUntil(() => ben.ReadTexts().Contains("anna将520枚金币转赠于您"));
        park.RunUntil(() => ben.ReadTexts().Contains("anna成功钓上幸运宝箱，里边竟然开出520枚金币"));
        park.Run(1);
        // Anna's balance stays the same, since the coins go to Ben alone.
        Assert.Equal([before[0], before[1] + 520], new[] { anna, ben }.Select(player => player.Do(() => DataManager.Instance.goldCoin)));
    }

    [Fact]
    public void Player_who_catches_an_avatar_is_told_how_to_use_it()
    {
        using var park = new TestPark();
        // Makes item 300009 the only possible catch.
        park.Server.Tables.Get<Tables.TableParkFishingDrop>()!.Rows.ForEach(row => row.Weight = row.ID == 300009 ? 1 : 0);
        var anna = park.Join("anna");
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tfishing, 3001, default, 0, 0));
        park.RunUntil(() => anna.Window is ParkFishingResult);
        // For this catch, the handler leads to a text saying that the new avatar is stored and can
        // be put on through “形象”.
        anna.Press(((ParkFishingResult)anna.Window!).OnClickSend);
        park.RunUntil(() => anna.ReadTexts().Contains("新形象收好啦，点“形象”就能换上"));
    }

    [Fact]
    public void Window_with_the_catch_closes_when_the_player_does_not_respond()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tfishing, 3001, default, 0, 0));
        park.RunUntil(() => anna.Window is ParkFishingResult);
        // Anna does nothing for 62 seconds, so the window must have closed by itself and released
        // her.
        park.Run(62);
        Assert.Null(anna.Window);
        Assert.False(anna.Self!.IsFrozen);
    }

    [Fact]
    public void Player_is_not_stuck_when_the_recipient_of_their_catch_has_left_the_park()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tfishing, 3001, default, 0, 0));
        park.RunUntil(() => anna.Window is ParkFishingResult);
        var caught = anna.Do(() => ParkDataManager.Instance.FishingStates[3001]);
        var uid = ben.Uid;
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Anna's client must have forgotten Ben first, otherwise the gift could still reach him in
        // the normal way.
        park.RunUntil(() => anna.Do(() => GameManager.Instance.GetPlayer(uid)) is null);
        anna.Do(() => FindPier(anna, 3001).SendGiftToFriend(caught, uid));
        park.Run(1);
        // The cast must end for Anna even though nobody is there to receive the gift.
        Assert.False(anna.Do(() => ParkDataManager.Instance.IsInFacility(anna.Uid)));
    }

    [Fact]
    public void Fishing_rod_is_free_when_the_player_who_used_it_has_left()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tfishing, 3001, default, 0, 0));
        // Anna has to see the rod in use first, otherwise the check that it is free would pass
        // without proving anything.
        park.RunUntil(() => !FindPier(anna, 3001).IsIdle);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        Assert.True(FindPier(anna, 3001).IsIdle);

        // No fish may appear at the abandoned rod.
        for (var time = 0.0; time < 10; time += 0.5)
        {
            // Looks twenty times over ten seconds, because a fish that appears only briefly would
            // be missed by a single check at the end.
            park.Run(0.5);
            Assert.False(FindPier(anna, 3001).FishGo.IsActive);
        }
    }

    [Fact]
    public void Players_reach_the_pier_without_walking_or_falling_into_the_water()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var spot = FindPier(anna, 3002);
        // Starts beside the pier, three units to its right.
        anna.Do(() => anna.Self!.ForceSetPosition(spot.Transform.Position + spot.Transform.Right * 3));
        park.Run(0.5);
        // The lake is treated as a circle around this point, with the water reaching up to 16
        // units from it.
        var lake = new Vector3(-44, 0, 26);
        // Sends the player straight towards the middle of the lake, where they must not arrive.
        anna.Do(() => anna.Self!.GoToPosition(lake, null));
        park.Run(6);
        // The player may end up on the pier or on the shore, but not in the water.
        Assert.True(anna.Self!.Transform.Position.Y > 0.2f || Vector3.Distance(anna.Self.Transform.Position, lake) > 16);
        // Let the player walk and jump towards the edge of the pier. They must not fall into the water.
        foreach (var angle in (float[])[-40, 0, 40])
        {
            // Each round starts again on the planks. The camera is turned by the angle because the
            // movement key walks in the direction of the view.
            anna.Do(() =>
            {
                anna.Self.ForceSetPosition(spot.Transform.Position + spot.Transform.Forward * 1.5f + new Vector3(0, 0.3f, 0));
                CameraController.Instance!.LookForward(Vector3.Transform(spot.Transform.Forward, Angle.YawToRotation(angle)), 20);
            });
            // The key stays down during the four jumps and the wait after them, about 4.3 seconds
            // in all, so the player keeps pushing against the edge.
            anna.World.Input.Frame.HeldKeys.Add(Key.W);
            for (var i = 0; i < 4; i++) anna.Hand.Press(Key.Space, 0.7);
            park.Run(1.5);
            // Without this, the player would still be walking when the next round puts them back.
            anna.World.Input.Frame.HeldKeys.Clear();
            // The planks are within this range of heights, and a player in the water would be
            // below it.
            Assert.InRange(anna.Self.Transform.Position.Y, 0.2f, 0.4f);
        }
        anna.Do(() => anna.Self.ForceSetPosition(spot.Transform.Position + spot.Transform.Right * 3));

        // A click from beside the pier must also bring the player onto the planks before they are
        // frozen.
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_Fishing, spot.FishingContainer.Object));
        park.RunUntil(() => anna.Self!.IsFrozen);
        Assert.InRange(anna.Self.Transform.Position.Y, 0.2f, 0.4f);
    }

    [Fact]
    public void Players_at_the_shore_make_room_for_each_other_without_entering_the_water()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben")];
        var lake = new Vector3(-44, 0, 26);
        foreach (var angle in (float[])[98, 106, 126])
        {
            // The point lies 16.5 units from the middle of the lake, half a unit outside the
            // water. An angle of 0 would give (-44, 0, 42.5).
            var shore = lake + Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(angle)) * 16.5f;
            // Both friends are put on exactly the same point, so they have to move apart.
            foreach (var friend in friends) friend.Do(() => friend.Self!.ForceSetPosition(shore));
            park.Run(4);
            // Moving apart must not push either of them into the water.
            Assert.All(friends, friend => Assert.True(Vector3.Distance(friend.Self!.Transform.Position, lake) > 16));
            Assert.InRange(Vector3.Distance(friends[0].Self!.Transform.Position, friends[1].Self!.Transform.Position), 0.5f, 2);
        }
    }

    [Fact]
    public void Player_is_not_stuck_when_the_server_answers_after_fishing_has_ended()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            GameManager.Instance.BeginTask(FindPier(anna, 3002));
            // The cast began 9000 ms ago and lasted 8000 ms, so it has been over for a second when
            // the client hears of it.
            var begin = TimeUtil.GetServerTimeStampToMilliseconds() - 9000;
            FindPier(anna, 3002).OnServicePush(
                new Dictionary<int, FishingState> { [3002] = new() { PlayerId = anna.Uid, BeginTimestamp = begin, Duration = 8000 } });
            // A cast that is already over must not occupy the pier, freeze the player or keep
            // invitations stopped.
            Assert.True(FindPier(anna, 3002).IsIdle);
            Assert.False(anna.Self!.IsFrozen || GameManager.Instance.StopSceneInvitee);
        });
    }

    [Fact]
    public void Residents_go_fishing_when_they_are_idle()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        Player? fisher = null;
        // Waits at most 400 times half a second, or 200 seconds, and stops as soon as a resident
        // is found.
        for (var i = 0; i < 400 && fisher is null; i++)
        {
            park.Run(0.5);
            // Anna does not fish here, so a player found through these casts is a resident. Casts
            // whose player is unknown to Anna's client are skipped.
            fisher = anna.Do(
                () =>
                    ParkDataManager.Instance.FishingStates.Values.Select(
                        cast => GameManager.Instance.GetPlayer(cast.PlayerId)).FirstOrDefault(player => player is not null));
        }
        // The range covers the pier, which reaches from the shore over the water. If no resident
        // went fishing in time, fisher is null and this line throws.
        Assert.InRange(Vector3.Distance(fisher!.Transform.Position, new Vector3(-44, 0, 26)), 11, 17);
        park.Run(4);
        // The resident must also finish fishing and become idle again.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetPlayerFacility(fisher.playerData.uid)) == Facility.Types.Type.Tidle);
    }

    /// <summary>
    /// Searches only the given player's world, so the same id yields a different object for each
    /// client. It throws if there is no such pier.
    /// </summary>
    private static ParkFishing FindPier(ParkPlayer player, int pierId) =>
        player.World.FindAll<ParkFishing>().First(spot => spot.machineId == pierId);

    /// <summary>A resident behind the player would block the camera.</summary>
    [Fact]
    public void Residents_do_not_stand_behind_a_player_who_is_fishing()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var pier = FindPier(anna, 3002).Transform;
        // Puts the player nine units behind the pier, on the land side.
        anna.Do(() => anna.Self!.ForceSetPosition(pier.Position - pier.Forward * 9));
        // Wait until a resident comes by and talks with the player.
        for (var i = 0; i < 600 && !anna.Do(() => GuestVoiceManager.Instance.IsInGuestRoom()); i++) park.Run(0.5);
        // The player starts to fish while a resident is still close, which is the case that could
        // block the view.
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_Fishing, FindPier(anna, 3002).FishingContainer.Object));
        park.RunUntil(() => anna.Self!.IsFrozen);
        anna.AnswerQuestion("看我的！");
        park.Run(4);
        // In the pier's own coordinates, X runs sideways and Z runs forwards, whichever way the
        // pier faces.
        var position = pier.ToLocal(anna.Self!.Transform.Position);
        // No resident may be less than 1.5 units to either side of the player while between 6
        // units behind and 1 unit ahead. One who stands 4 units behind and 1 to the side fails,
        // but 2 to the side passes.
        Assert.DoesNotContain(park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Server.Resident>(), resident =>
            pier.ToLocal(resident.Position) - position is { X: > -1.5f and < 1.5f, Z: > -6 and < 1 });
    }

    [Fact]
    public void Player_still_fishes_from_the_pier_after_being_knocked_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        WalkToPier(park, ben, 3002);
        var pier = FindPier(ben, 3002).Transform;
        // Remembers where Ben stands on the planks, as he must fish from there later.
        var position = ben.Self!.Transform.Position;
        anna.Do(() => anna.Self!.ForceSetPosition(position + 3 * pier.Forward));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        // Makes sure that the prop really moved Ben, without which the rest would prove nothing.
        park.RunUntil(() => Vector3.Distance(position, ben.Self.Transform.Position) > 1);
        park.Run(3);
        ben.AnswerQuestion("看我的！");
        park.Run(2);
        // Checks Ben on his own client and as Anna sees him, since the two could differ.
        foreach (var seen in new[] { ben.Self, anna.See(ben)! })
        {
            Assert.InRange(Vector3.Distance(position, seen.Transform.Position), 0, 0.4f);
            // For two directions of length 1 this is the cosine of the angle between them, so Ben
            // may be turned by about 25 degrees at most.
            Assert.InRange(Vector3.Dot(pier.Forward, seen.Transform.Forward), 0.9f, 1.1f);
        }
    }

    /// <summary>Makes a player walk from the shore to a pier without going through the water.</summary>
    private static void WalkToPier(TestPark park, ParkPlayer player, int pierId)
    {
        var spot = FindPier(player, pierId);
        // Starts four units to the right of the pier, so the player has to find the way onto it.
        player.Do(() => player.Self!.ForceSetPosition(spot.Transform.Position + spot.Transform.Right * 4));
        park.Run(0.2);
        player.Do(() => GameManager.Instance.HandleClick(Global.TAG_Fishing, spot.FishingContainer.Object));
        // The click makes the player walk, and being frozen is the sign that they have arrived.
        park.RunUntil(() => player.Self!.IsFrozen);
        var position = player.Do(() => spot.Transform.ToLocal(player.Self!.Transform.Position));
        // A local position of (0.3, 0.25, 2) passes. One unit to the side, too low or too near the
        // land end fails, and the message shows the position.
        Assert.True(MathF.Abs(position.X) < 0.8f && position.Y > 0.2f && position.Z > 1.5f, $"stands at {position}, not on the planks");
    }
}
