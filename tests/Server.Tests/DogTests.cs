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
    private const int Eat = 70001;

    /// <summary>Below this value, a bubble over the dog shows that it is in a bad mood.</summary>
    private const double GoodMood = 50;

    /// <summary>
    /// After an evening with its owner, a dog must stay in a good mood until the next visit, whatever they have done together.
    /// </summary>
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
    public void Whoever_comes_again_meets_a_hungry_dog_in_good_spirits(string way, int hours, bool isOpen)
    {
        using var month = new Month(isOpen);
        for (var evening = 0; evening < 30; evening++)
        {
            month.Come();
            Assert.True(month.Dog.FeelValue >= GoodMood, $"On evening {evening} its mood is {month.Dog.FeelValue:0}.");
            Assert.InRange(month.Dog.FoodValue, 1, 100);
            month.Feed();
            if (way == "walks") month.Walk();
            else if (way == "baths") month.Bathe();
            else month.Play(way);
            month.Leave(hours);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Whoever_stays_away_for_a_fortnight_was_missed_and_makes_up_for_it_in_an_evening(bool isOpen)
    {
        using var month = new Month(isOpen);
        month.Come();
        month.Play("balls");
        month.Leave(14 * 24);
        month.Come();
        Assert.Equal((0, 0), (month.Dog.FoodValue, month.Dog.FeelValue));
        month.Feed();
        month.Play("strokes");
        month.Leave(24);
        month.Come();
        Assert.InRange(month.Dog.FeelValue, GoodMood, 100);
    }

    /// <summary>A player with a dog, who visits the park from time to time.</summary>
    /// <param name="isOpen">Whether the park stays open while the player is away.</param>
    private sealed class Month(bool isOpen) : IDisposable
    {
        private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory();
        private DateTimeOffset date = TestServer.Usual;
        private TestServer? test;
        private TestPlayer? player;
        private List<SCPetHouseInfoPush> news = [];
        private List<SCPetHouseActionPush> deeds = [];

        public Pet Dog => news[^1].Pet;

        public void Come()
        {
            test ??= new TestServer(folder.FullName, date);
            player = test.Connect();
            news = player.Hear<SCPetHouseInfoPush>("room.pet_house.info_push");
            deeds = player.Hear<SCPetHouseActionPush>("room.pet_house.action_push");
            var uid = player.Enter("Anna").User.Uid;
            if (test.Park.Accounts.Load<SCPetHouseInfoPush>(uid, "dog with 0") is null)
            {
                var dog = new Pet { Aspect = new PetAspect { PetId = 1 }, Name = "包子", FoodValue = 45, CleanValue = 60, FeelValue = 60 };
                var home = new SCPetHouseInfoPush { Pet = dog, LastUpdate = test.Park.Clock.Milliseconds };
                test.Park.Invoke(() => test.Park.Accounts.Save(uid, "dog with 0", home));
            }
            player.Join();
        }

        public void Feed()
        {
            player!.Join("pet_home");
            player.Ask<SCPetHouseFeed>("room.pet_house.feed", new CSPetHouseFeed());
            Assert.Equal(Eat, deeds[^1].Action);
            Wait(12);
        }

        /// <summary>Spends some time with the dog, always with the same activity.</summary>
        public void Play(string way)
        {
            player!.Join("pet_home");
            if (way is "balls" or "commands" or "strokes")
                Ask<SCPetHouseModel>("model", new CSPetHouseModel { Model = PetModel.PmInteractive });
            for (var time = 0; time < 15; time++)
            {
                switch (way)
                {
                    case "balls":
                        Ask<SCPetHouseSubModel>("submodel", new CSPetHouseSubModel { Type = SubModelType.SmtPlayBall });
                        Ask<SCPetHousePlayBall>("playball", new CSPetHousePlayBall { Pos = new Vector2 { X = 1, Y = 1 } });
                        break;
                    case "commands":
                        Ask<SCPetHouseCommand>("command", new CSPetHouseCommand { Command = PetHouse.Types.CommandType.CtCall });
                        break;
                    case "strokes":
                        Ask<SCPetHouseTouch>("touch", new CSPetHouseTouch { Operation = TouchOp.ToBegin });
                        Ask<SCPetHouseTouch>("touch", new CSPetHouseTouch { Operation = TouchOp.ToFinish });
                        break;
                    case "meals":
                        Ask<SCPetHouseFeed>("feed", new CSPetHouseFeed());
                        break;
                }
                Wait(12);
            }
        }

        public void Walk()
        {
            Ask<SCPetHouseWalkies>("walkies", new CSPetHouseWalkies());
            player!.Join();
            Wait(15 * 60);
        }

        public void Bathe()
        {
            Ask<SCPetHouseSubModel>("submodel", new CSPetHouseSubModel { Type = SubModelType.SmtBathe });
            Wash(BatheOp.BoSwitchShampoo);
            for (var foam = 0; foam < 9; foam++) Wash(BatheOp.BoShampoo);
            Wash(BatheOp.BoSwitchShower);
            Wash(BatheOp.BoShower, Enumerable.Range(0, 10));
            Ask<SCPetHouseSubModel>("submodel", new CSPetHouseSubModel { Type = SubModelType.SmtBathe, Operation = SubModelOp.SmoLeave });

            void Wash(BatheOp operation, IEnumerable<int>? parts = null) =>
                Ask<SCPetHouseBathe>("bathe", new CSPetHouseBathe { Operation = operation, Part = { parts ?? [] } });
        }

        public void Leave(double hours)
        {
            player!.Link.Dispose();
            var away = TimeSpan.FromHours(hours);
            test!.Time.Advance(isOpen ? away : TimeSpan.Zero);
            date = test.Time.GetUtcNow() + (isOpen ? TimeSpan.Zero : away);
            test.Park.RunDueTimers();
            if (isOpen) return;
            test.Dispose();
            test = null;
        }

        public void Dispose()
        {
            test?.Dispose();
            folder.Delete(recursive: true);
        }

        private void Ask<TReply>(string what, IMessage message) where TReply : class, IMessage<TReply>, new() =>
            player!.Ask<TReply>($"room.pet_house.{what}", message);

        private void Wait(double seconds)
        {
            for (; seconds > 0; seconds -= 3)
            {
                player!.Link.Request<SCPing>("gateway.connector.ping", new CSPing(), null);
                test!.Time.Advance(TimeSpan.FromSeconds(3));
                test.Park.RunDueTimers();
                player.Link.Deliver();
            }
        }
    }
}
