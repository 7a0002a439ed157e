namespace Gallery;

/// <summary>
/// Shows one window as players may meet it: each public method without parameters opens it in another state. A sample
/// lies beside its window and is named after it.
/// </summary>
public abstract class Sample
{
    /// <summary>Seconds after which the picture is taken.</summary>
    public virtual double Time => 0.5;

    /// <summary>All samples there are, with their states.</summary>
    public static IEnumerable<(Type Type, string State)> All =>
        from type in typeof(Sample).Assembly.GetTypes()
        where type.IsSubclassOf(typeof(Sample)) && !type.IsAbstract
        orderby type.Name
        from method in type.GetMethods()
        where method.DeclaringType == type && method.ReturnType == typeof(void) && method.GetParameters().Length == 0
        select (type, method.Name);

    /// <summary>Opens a window in a state on the current world's stage, and lets its time pass.</summary>
    public static void Show(Stage stage, Type type, string state)
    {
        var sample = (Sample)Activator.CreateInstance(type)!;
        type.GetMethod(state)!.Invoke(sample, null);
        stage.Run(sample.Time);
    }
}
