/*
 * Checks how gifts are shown to givers, recipients and onlookers, how they wait for each other,
 * and how the camera turns to them and back. GiveGift buys a gift through the giver's window,
 * while other tests pass an event straight to one client's GiftManager, so nothing has to be
 * bought. CountVisibleGifts then counts what a given client shows. The camera tests need no real
 * gift: they call WatchGift and EndWatchGift with plain scene objects, and each watched object has
 * to be ended by a call with the same object.
 */
using Client.Tests.Social;

namespace Client.Tests.Park;

public sealed class GiftTests
{
    [Fact]
    public void Gifts_for_the_same_player_are_shown_one_at_a_time()
    {
        const int Price = 1;
        // A gift has to make way for the next one within this time.
        const float Seconds = 3;
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // Cleo only looks on, and she must see Ben before gifts for him can be counted on her
        // client.
        park.RunUntil(() => cleo.See(ben) is not null);
        // Each call takes about half a second, so the second gift arrives while the first is still
        // shown.
        for (var i = 0; i < 2; i++) GiveGift(park, anna, ben);
        // Two gifts at one coin each leave 498 of the 500 coins, which the label checked next must
        // show too.
        Assert.Equal(500 - 2 * Price, (int)anna.Do(() => DataManager.Instance.goldCoin));

        Assert.Equal("498", anna.Do(() => MainUI.Instance!.coinText.Value));
        Assert.Contains("你 送给 ben 一个 小红花", anna.ReadTexts());
        Assert.Contains("anna 送给 你 一个 小红花", ben.ReadTexts());
        // The recipient's second gift appears only after the first one has disappeared.
        Assert.Equal(1, CountVisibleGifts(cleo));
        // About four seconds after the first gift appeared, the second must have taken its place.
        // Three seconds later both are over.
        park.Run(Seconds);
        Assert.Equal(1, CountVisibleGifts(cleo));
        park.Run(Seconds);
        Assert.Equal(0, CountVisibleGifts(cleo));
    }

    [Theory]
    [InlineData(SceneType.MainScene)]
    [InlineData(SceneType.StageScene)]
    [InlineData(SceneType.ParkourScene)]
    [InlineData(SceneType.EliminateScene)]
    [InlineData(SceneType.EliminateScene2)]
    public void Gift_is_visible_in_every_scene(SceneType scene)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Both players change the scene, since the giver must know the recipient there.
        foreach (var player in new[] { anna, ben }) player.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
        park.Run(1);
        // GiveGift waits until the gift window is the current one, so other windows are closed
        // first.
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        GiveGift(park, anna, ben);
        Assert.Equal(1, CountVisibleGifts(ben));
    }

    [Fact]
    public void Player_walks_up_to_the_phoenix_statue_when_they_click_it_from_afar()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        Partners.WaitUntilTalking(park, anna, ben);
        // Ben follows Anna, so she has to walk to the statue with a companion.
        ben.Do(() => ben.Self!.FollowPlayer(ben.See(anna)));
        var phoenix = anna.World.Find("PhoenixStatueFix")!;
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        anna.Do(() => GameManager.Instance.HandleClick(phoenix.Tag, phoenix));
        // The window is awaited because Anna first has to cover the distance.
        park.RunUntil(() => anna.Window is SendGiftFixController);
    }

    [Fact]
    public void Camera_turns_to_the_next_gift_when_the_first_disappeared_during_a_train_ride()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            var camera = CameraController.Instance!;
            var (first, carriage) = (new SceneObject("gift"), new SceneObject("carriage"));
            camera.WatchGift(first, 0);
            camera.WatchCarriage(carriage);
            // The gift ends while the camera is on the carriage. After the ride the camera must
            // not go back to it, and it must still accept a new gift.
            camera.EndWatchGift(first);
            camera.EndWatchCarriage();
            Assert.False(camera.HasWatchingGift());
            camera.WatchGift(new SceneObject("next"), 0);
            Assert.True(camera.HasWatchingGift());
        });
    }

    [Fact]
    public void Camera_returns_to_its_original_direction_after_two_gifts_in_a_row()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var pivot = anna.Do(() => CameraController.Instance!.tpCameraPosObj.Transform);
        // Taken before the first gift, as this is the direction to which the camera must return in
        // the end.
        var before = pivot.Forward;
        var gifts = anna.Do(() => new[] { new SceneObject("first"), new SceneObject("second") });
        foreach (var gift in gifts)
        {
            // Puts the gift five units behind the view, so the camera has to turn around to show
            // it.
            anna.Do(() => gift.Transform.Position = anna.Self!.Transform.Position - before * 5);
            anna.Do(() => CameraController.Instance!.WatchGift(gift, 0));
            park.Run(1);
            // A negative product means that the camera has turned by more than 90 degrees.
            Assert.True(Vector3.Dot(before, pivot.Forward) < 0);
            anna.Do(() => CameraController.Instance!.EndWatchGift(gift));
            // The pause is so short that the second gift can begin while the camera is still
            // turning back. That half-turned direction must not become the one to return to.
            park.Run(0.1);
        }
        park.Run(1);
        Assert.True(Vector3.Distance(before, pivot.Forward) < 0.01f);
    }

    [Fact]
    public void Camera_turned_by_the_player_does_not_jump_when_a_gift_appears()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var (camera, input) = (anna.Do(() => CameraController.Instance!), anna.World.Input.Frame);
        var gift = anna.Do(() => new SceneObject("gift"));
        anna.Do(() => gift.Transform.Position = anna.Self!.Transform.Position + new Vector3(5, 0, 1));
        input.PointerPosition = anna.World.Surface.Size * new System.Numerics.Vector2(0.6f, 0.5f);
        // The camera follows the pointer while this button is held, and it stays held before,
        // during and after the gift.
        input.IsRightButtonDown = true;
        Drag(30);
        anna.Do(() => camera.WatchGift(gift, 0));
        Drag(60);
        anna.Do(() => camera.EndWatchGift(gift));
        Drag(60);

        // Moves the pointer a little in every frame and compares the camera's direction before and
        // after it, so a jump in any single frame is noticed.
        void Drag(int frames)
        {
            for (; frames > 0; frames--)
            {
                var before = camera.tpCameraPosObj.Transform.Angles.Y;
                input.PointerPosition += new System.Numerics.Vector2(5, 0);
                park.Run();
                // The shortest turn is needed where the angle wraps around: from 359 to 1 degrees
                // counts as 2, not as 358.
                Assert.InRange(MathF.Abs(Angle.GetShortestTurn(before, camera.tpCameraPosObj.Transform.Angles.Y)), 0, 10);
            }
        }
    }

    [Fact]
    public void Walking_player_keeps_their_direction_when_the_camera_turns_to_a_gift()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var camera = anna.Do(() => CameraController.Instance!);
        var gift = anna.Do(() => new SceneObject("gift"));
        // The gift is behind the camera, so a player who simply followed the view would turn
        // around.
        anna.Do(() => gift.Transform.Position = anna.Self!.Transform.Position - camera.tpCameraPosObj.Transform.Forward * 5);
        var keys = anna.World.Input.Frame.HeldKeys;
        keys.Add(Key.W);
        // Gives the player time to face the walking direction before it is recorded.
        park.Run(0.5);
        var direction = anna.Self!.Transform.Forward;
        anna.Do(() => camera.WatchGift(gift, 0));
        CheckDirection();
        // Shows that the camera did turn, without which the unchanged walking direction would mean
        // nothing.
        Assert.True(Vector3.Dot(direction, camera.tpCameraPosObj.Transform.Forward) < 0);
        anna.Do(() => camera.EndWatchGift(gift));
        CheckDirection();

        // A player who starts walking while the camera shows a gift must walk towards the gift.
        anna.Do(() => camera.WatchGift(gift, 0));
        // Letting go of the key ends the old direction, so the next press takes its direction from
        // the camera, which has a second to reach the gift.
        keys.Remove(Key.W);
        park.Run(1);
        keys.Add(Key.W);
        park.Run(1);
        Assert.True(Vector3.Dot(direction, anna.Self.Transform.Forward) < 0);

        // Checks 60 frames one by one, because a brief turn would be missed at the end. A product
        // above 0.95 allows about 18 degrees.
        void CheckDirection()
        {
            for (var frame = 0; frame < 60; frame++)
            {
                park.Run();
                Assert.True(Vector3.Dot(direction, anna.Self!.Transform.Forward) > 0.95f);
            }
        }
    }

    [Fact]
    public void Gift_moves_along_with_its_recipient_on_a_ride()
    {
        const int Balloons = 100014;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.WalkInto("ParkCarouselCollider");
        ben.AnswerQuestion("出发！");
        // The ride must have begun on Anna's client as well, since she is the one who gives the
        // gift.
        park.RunUntil(() => anna.See(ben) is { IsCarried: true });
        GiveGift(park, anna, ben, Balloons);
        var start = ben.Self!.avatarObject!.Transform.Position;
        // Waits until the ride has carried Ben well away, so that a gift left behind would be too
        // far from him to pass.
        park.RunUntil(() => Vector3.Distance(start, ben.Self.avatarObject.Transform.Position) > 2);
        // Both clients place the gift themselves, so each is compared with the rider it shows.
        foreach (var (player, rider) in new[] { (anna, anna.See(ben)!), (ben, ben.Self) })
        {
            // Single also fails if the gift is missing or shown twice.
            var gift = player.Do(() => GiftManager.Instance!.Object.Children.Single(gift => gift.IsActive));
            Assert.InRange(Vector3.Distance(gift.Transform.Position, rider.avatarObject!.Transform.Position), 0, 1);
        }
    }

    [Fact]
    public void Large_gift_stays_on_the_ground_when_the_recipient_jumps()
    {
        const int Castle = 100022;
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Recorded before the player is lifted, as the gift must appear at this height.
        var ground = anna.Self!.Transform.Position;
        anna.Do(() =>
        {
            // Lifts the player by one unit right before the event, so the gift arrives while she
            // is in the air. A gift placed at her raised position would miss the limit of 0.2.
            anna.Self.Transform.Position += Vector3.UnitY;
            GiftManager.Instance!.OnFennikGiftEvent(new() { TargetUid = anna.Uid, Item = new() { TypeId = Castle } });
        });
        park.Run(0.1);
        var gift = anna.Do(() => GiftManager.Instance!.Object.Children.Single(gift => gift.IsActive));
        Assert.InRange(Vector3.Distance(ground, gift.Transform.Position), 0, 0.2);
    }

    [Fact]
    public void Questions_wait_until_the_player_has_seen_the_gift_they_gave()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var isAsked = false;
        // The question is registered before the gift is given, so it is already waiting when the
        // gift appears.
        anna.Do(() => GameManager.Instance.AskWhenFree(park, () => isAsked = true));
        GiveGift(park, anna, ben);
        park.Run(2);
        // About 2.5 seconds after the purchase the gift is still visible, and the question must
        // not have come up yet.
        Assert.Equal((1, false), (CountVisibleGifts(anna), isAsked));
        park.RunUntil(() => isAsked);
    }

    [Fact]
    public void Player_cannot_fill_the_screens_of_others_with_gifts()
    {
        const string Announcement = "ben 送给 ben 一个 爱的火凤凰";
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        // Passes twenty gifts from Ben to himself directly to Anna's client, without any time
        // between them.
        for (var i = 0; i < 20; i++)
            anna.Do(() => GiftManager.Instance!.OnFennikGiftEvent(
                new() { FromUid = ben.Uid, TargetUid = ben.Uid, Item = new() { TypeId = GiftManager.GiftLovePhoenixId } }));
        park.Run(1);
        // Only one gift is shown and the others wait.
        Assert.Equal((1, true), (CountVisibleGifts(anna), anna.ReadTexts().Contains(Announcement)));
        park.Run(12);
        // A gift is still visible after 12 seconds, but the announcement is gone, so the waiting
        // gifts do not keep it on the screen.
        Assert.Equal((1, false), (CountVisibleGifts(anna), anna.ReadTexts().Contains(Announcement)));
        // Gifts that have waited for too long are dropped.
        park.Wait(60);
        Assert.Equal(0, CountVisibleGifts(anna));
    }

    private static void GiveGift(TestPark park, ParkPlayer giver, ParkPlayer receiver, int giftId = 100001)
    {
        // The giver's client must already know the receiver, because the window is opened with the
        // data it holds about them.
        giver.Do(() => UIManager.Instance.OpenPopWindow(
            UIDef.UISendFKGift, args: GameManager.Instance.GetPlayer(receiver.Uid)!.playerData));
        // Waits for the rows too, since the gift is picked from them below.
        park.RunUntil(() => giver.Window is SendGiftController { list.Rows.Count: > 0 });
        var window = (SendGiftController)giver.Window!;
        giver.Do(() =>
        {
            // The click on the row selects the gift that OnClickGive then sends, so the order
            // matters. Single throws unless exactly one row has this id.
            window.list.Rows.Select(row => row.Get<SendGiftItemController>()!).Single(item => item.giftLocalCfg.ID == giftId).OnClick();
            window.OnClickGive();
        });
        // Gives the gift time to reach the other clients before the caller counts it.
        park.Run(0.5);
    }

    /// <summary>
    /// Objects that are hidden or no longer alive are not counted, even if they are still children
    /// of the manager.
    /// </summary>
    private static int CountVisibleGifts(ParkPlayer player) =>
        player.Do(() => GiftManager.Instance!.Object.Children.Count(gift => gift.IsAlive && gift.IsActive));
}
