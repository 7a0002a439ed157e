namespace Client;

/// <summary>The food bowl in the home of a couple's dog.</summary>
public sealed class CPDogFood : Component
{
    private const double Full = 100;
    private const double LooksFull = 80;

    /// <summary>The models for a little food and for a full bowl, in this order.</summary>
    public SceneObject[] m_FoodObj = [];

    public void SetFoodState(double bowlFillPercent)
    {
        m_FoodObj[0].IsActive = bowlFillPercent is > 0 and < LooksFull;
        m_FoodObj[1].IsActive = bowlFillPercent >= LooksFull;
    }

    public void OnClickAddFood()
    {
        if (PetDataManager.Instance.PetHouseInfo is not { Pet: { } dog } house) return;
        if (house.FoodBowl == Full && dog.FoodValue == Full)
        {
            Util.ShowFlyText($"{dog.Name}已经很饱了!");
            return;
        }
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_ACT_PET, ("act_type", "feed"));
        GameService.Instance.CSPetHouseFeed();
    }

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, ShowFood);
        ShowFood();
    }

    private void ShowFood()
    {
        if (PetDataManager.Instance.PetHouseInfo is { } house) SetFoodState(house.FoodBowl);
    }
}
