/*
 * Simulates weeks of visits to a dog to check that its mood and food stay in balance. DogOwner
 * plays the player: each visit starts with EnterPark, goes on with FeedDog and one activity, and
 * ends with LeavePark, which either lets time pass on the running server or closes it and sets a
 * later date for the next. The dog's values are read from the last push of the current visit, so
 * EnterPark has to come before anything else.
 */
using DefProto;
using Google.Protobuf;
using BatheOp = DefProto.PetHouse.Types.BatheOp;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelOp = DefProto.PetHouse.Types.SubModelOp;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;

namespace Server.Tests;

public sealed class DogTests
{
    private const int EatAction = 70001;

    /// <summary>Below this value, a bubble over the dog shows that it is in a bad mood.</summary>
    private const double GoodMood = 50;

    /// <param name="isOpen">Whether the park stays open while the player is away.</param>
    [Theory]
    [InlineData("balls", 24, false)]
    [InlineData("balls", 12, true)]
    [InlineData("commands", 24, true)]
    [InlineData("commands", 48, false)]
    [InlineData("strokes", 24, true)]
    [InlineData("strokes", 48, true)]
    [InlineData("meals", 24, true)]
    [InlineData("baths", 24, true)]
    [InlineData("walks", 24, true)]
    public void Dog_is_in_a_good_mood_when_its_owner_visits_it_regularly(string activity, int hours, bool isOpen)
    {
        using var month = new DogOwner(isOpen);
        for (var evening = 0; evening < 30; evening++)
        {
            month.EnterPark();
            // This is read before the dog is fed or played with, so it shows what is left of the
            // previous visit's effect after the hours away.
            Assert.True(month.Dog.FeelValue >= GoodMood, $"On evening {evening} its mood is {month.Dog.FeelValue:0}.");
            Assert.InRange(month.Dog.FoodValue, 1, 100);
            month.FeedDog();
            if (activity == "walks") month.WalkDog();
            else if (activity == "baths") month.BatheDog();
            else month.SpendTimeWithDog(activity);
            month.LeavePark(hours);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Neglected_dog_is_in_a_good_mood_again_after_one_evening_with_its_owner(bool isOpen)
    {
        using var month = new DogOwner(isOpen);
        month.EnterPark();
        month.SpendTimeWithDog("balls");
        month.LeavePark(14 * 24);
        month.EnterPark();
        // After two weeks both values have reached their lower limit and stopped there, whether
        // the park ran on or was closed.
        Assert.Equal((0, 0), (month.Dog.FoodValue, month.Dog.FeelValue));
        month.FeedDog();
        month.SpendTimeWithDog("strokes");
        // The recovery has to last for a day, not just until the player leaves.
        month.LeavePark(24);
        month.EnterPark();
        Assert.InRange(month.Dog.FeelValue, GoodMood, 100);
    }

    /// <summary>A player with a dog, who visits the park from time to time.</summary>
    /// <param name="isOpen">Whether the park stays open while the player is away.</param>
    private sealed class DogOwner(bool isOpen) : IDisposable
    {
        private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory();
        /// <summary>
        /// Start time of the next server. It matters only when the park closes between visits,
        /// because an open park keeps its own time.
        /// </summary>
        private DateTimeOffset date = TestServer.DefaultTime;
        private TestServer? test;
        private TestPlayer? player;
        private List<SCPetHouseInfoPush> dogUpdates = [];
        private List<SCPetHouseActionPush> dogActions = [];

        /// <summary>
        /// Fails if no push has arrived yet in this visit, because EnterPark starts with empty
        /// lists.
        /// </summary>
        public Pet Dog => dogUpdates[^1].Pet;

        public void EnterPark()
        {
            // A server that is still open is used again. After a closed one, the new server gets
            // the same folder and the later date, so the dog has to be loaded and aged from its
            // saved state.
            test ??= new TestServer(folder.FullName, date);
            player = test.Connect();
            // Recording starts before the login, so that the first state sent to the player is not
            // missed.
            dogUpdates = player.RecordPushes<SCPetHouseInfoPush>("room.pet_house.info_push");
            dogActions = player.RecordPushes<SCPetHouseActionPush>("room.pet_house.action_push");
            var uid = player.LogIn("Anna").User.Uid;
            // The dog is given on the first visit only. Saving it again later would reset its
            // values and hide the effect of the visits. LastUpdate is set to the current park
            // time, so that the dog doesn't age at once.
            if (test.Park.Accounts.Load<SCPetHouseInfoPush>(uid, "dog with 0") is null)
            {
                var dog = new Pet { Aspect = new PetAspect { PetId = 1 }, Name = "包子", FoodValue = 45, CleanValue = 60, FeelValue = 60 };
                var home = new SCPetHouseInfoPush { Pet = dog, LastUpdate = test.Park.Clock.Milliseconds };
                test.Park.Invoke(() => test.Park.Accounts.Save(uid, "dog with 0", home));
            }
            player.JoinScene();
        }

        public void FeedDog()
        {
            player!.JoinScene("pet_home");
            player.SendRequest<SCPetHouseFeed>("room.pet_house.feed", new CSPetHouseFeed());
            // Makes sure that the dog really ate, since a dog that ignores its food would spoil
            // the test of its mood.
            Assert.Equal(EatAction, dogActions[^1].Action);
            Wait(12);
        }

        public void SpendTimeWithDog(string activity)
        {
            player!.JoinScene("pet_home");
            if (activity is "balls" or "commands" or "strokes")
                SendRequest<SCPetHouseModel>("model", new CSPetHouseModel { Model = PetModel.PmInteractive });
            // Fifteen rounds of twelve seconds make a visit of three minutes.
            for (var time = 0; time < 15; time++)
            {
                switch (activity)
                {
                    case "balls":
                        SendRequest<SCPetHouseSubModel>("submodel", new CSPetHouseSubModel { Type = SubModelType.SmtPlayBall });
                        SendRequest<SCPetHousePlayBall>("playball", new CSPetHousePlayBall { Pos = new Vector2 { X = 1, Y = 1 } });
                        break;
                    case "commands":
                        SendRequest<SCPetHouseCommand>("command", new CSPetHouseCommand { Command = PetHouse.Types.CommandType.CtCall });
                        break;
                    case "strokes":
                        // A stroke is made of two requests, one for its begin and one for its end.
                        SendRequest<SCPetHouseTouch>("touch", new CSPetHouseTouch { Operation = TouchOp.ToBegin });
                        SendRequest<SCPetHouseTouch>("touch", new CSPetHouseTouch { Operation = TouchOp.ToFinish });
                        break;
                    case "meals":
                        SendRequest<SCPetHouseFeed>("feed", new CSPetHouseFeed());
                        break;
                }
                Wait(12);
            }
        }

        /// <summary>
        /// Expects the player to be in the dog's home, where FeedDog leaves them. The walk itself
        /// then takes place in the park, for fifteen minutes.
        /// </summary>
        public void WalkDog()
        {
            SendRequest<SCPetHouseWalkies>("walkies", new CSPetHouseWalkies());
            player!.JoinScene();
            Wait(15 * 60);
        }

        /// <summary>
        /// Follows the steps of a bath: shampoo is chosen and applied nine times, then the shower
        /// rinses parts 0 to 9 in a single request. Like WalkDog, it relies on FeedDog for the
        /// scene.
        /// </summary>
        public void BatheDog()
        {
            SendRequest<SCPetHouseSubModel>("submodel", new CSPetHouseSubModel { Type = SubModelType.SmtBathe });
            Wash(BatheOp.BoSwitchShampoo);
            for (var foam = 0; foam < 9; foam++) Wash(BatheOp.BoShampoo);
            Wash(BatheOp.BoSwitchShower);
            Wash(BatheOp.BoShower, Enumerable.Range(0, 10));
            SendRequest<SCPetHouseSubModel>(
                "submodel", new CSPetHouseSubModel { Type = SubModelType.SmtBathe, Operation = SubModelOp.SmoLeave });

            void Wash(BatheOp operation, IEnumerable<int>? parts = null) =>
                SendRequest<SCPetHouseBathe>("bathe", new CSPetHouseBathe { Operation = operation, Part = { parts ?? [] } });
        }

        public void LeavePark(double hoursAway)
        {
            player!.Link.Dispose();
            var away = TimeSpan.FromHours(hoursAway);
            test!.Time.Advance(isOpen ? away : TimeSpan.Zero);
            // Must be read before the server is disposed. A closed park doesn't live through the
            // hours away, so they are added to the date here instead of advancing its time.
            date = test.Time.GetUtcNow() + (isOpen ? TimeSpan.Zero : away);
            test.Park.RunDueTimers();
            if (isOpen) return;
            test.Dispose();
            test = null;
        }

        public void Dispose()
        {
            // The server goes first, because it works in the folder that is deleted next.
            test?.Dispose();
            folder.Delete(recursive: true);
        }

        private void SendRequest<TReply>(string requestName, IMessage message) where TReply : class, IMessage<TReply>, new() =>
            player!.SendRequest<TReply>($"room.pet_house.{requestName}", message);

        /// <summary>
        /// Moves on in steps of three seconds, with a ping in each, so that timers run close to
        /// their due time and pushes reach the lists. Time is rounded up to whole steps: 10 seconds
        /// would take four steps, or 12 seconds.
        /// </summary>
        private void Wait(double seconds)
        {
            for (; seconds > 0; seconds -= 3)
            {
                player!.Link.Request<SCPing>("gateway.connector.ping", new CSPing(), null);
                test!.Time.Advance(TimeSpan.FromSeconds(3));
                test.Park.RunDueTimers();
                player.Link.DeliverMessages();
            }
        }
    }
}
